import { contractors, sampleId } from '../company/records'
import type { Store } from '../store/store'
import { DAY, timeWithSlashes } from '../times'
import { incContracts } from '../work/contracts'
import { invoices } from '../work/invoices'
import { dictionaries } from './invoices'

/** Adds an invoice of each type for the first contract of each project. */
export function fill(store: Store): void {
  const projectIds = new Set<string>()
  for (const contract of store.table(incContracts).all()) {
    if (projectIds.has(contract.ProID)) continue
    projectIds.add(contract.ProID)
    const [firm] = store.table(contractors).where({ ProID: contract.ProID, OrgID: contract.PartyBID })
    dictionaries.票据类型!.forEach(([BillTypeName, BillTypeID], index) => {
      const time = Date.now() - (index * 6 + 1) * DAY
      const amount = 98_000 + index * 1234.5
      store.table(invoices).put({
        InvoiceRegisterID: sampleId(`invoice ${contract.IncContractID} ${index}`),
        ProID: contract.ProID,
        ProName: null,
        ProOrgID: null,
        ImgUrl: null,
        IncContractID: contract.IncContractID,
        ContractName: contract.ContractName,
        InvoiceNumber: String(30_271_500 + projectIds.size * 100 + index),
        InvoiceCode: '3300262130',
        InvoiceDate: timeWithSlashes(time).slice(0, 10),
        InvoiceAmount: amount,
        IssuingOffice: firm?.ContractorsName ?? contract.PartyBName,
        BusinessType: (index % 2) + 1,
        BillTypeID,
        BillTypeName,
        PaymentTypeID: '1563935429468',
        PaymentTypeName: '进度款',
        Remark: null,
        TaxAmount: amount * 0.09,
        CostReceiverID: null,
        CostReceiver: '林远',
        CreateTime: timeWithSlashes(time),
        TaxDetailList: [
          { TaxCategoryName: '建筑服务', TaxRate: 0.09, AssessAmountTax: amount, AssessAmount: amount * 0.91 },
        ],
        InvoiceDetailList:
          index % 2
            ? []
            : [{ Name: '工程服务', AssessAmount: String(amount), TaxAmount: '0', TaxRate: '9', Remark: null }],
      })
    })
  }
}

export function fillMany(store: Store): void {
  const [invoice] = store.table(invoices).all()
  for (let number = 1; number <= 20_000; number++) {
    store.table(invoices).put({
      ...invoice!,
      InvoiceRegisterID: sampleId(`many invoices ${number}`),
      InvoiceNumber: String(40_000_000 + number),
      CreateTime: timeWithSlashes(Date.now() - (50 + number / 50) * DAY),
    })
  }
}
