import { shell } from '@shell'
import { choose } from '@/components/choose'
import { choosePeopleForFields, choosePersonForFields } from '@/components/recordForm'
import { ENUMS } from '@/config/enums'
import { NativeUI } from '@/native/ui'
import type { Contractor } from '@/services/checkProblems'
import { findProjectOfRecord } from '@/services/projects'
import type { MaterialApplicationFields } from './applicationForm'

const supplyKinds = Object.entries(ENUMS.MATERIAL_ACCEPTANCE_SUPPLY_TYPE).map(([kind, state]) => ({
  kind: Number(kind),
  text: state!.text,
}))

/**
 * Returns functions with which the user chooses the people, the receiving firm and the kind of supply of an
 * application.
 */
export function createMaterialApplicationChoosers(application: MaterialApplicationFields) {
  const project = () => ({ ProID: application.ProjectID ?? '' })

  /**
   * Calls `choosing` with the organisation that runs the application's project. Does nothing if the user stops waiting.
   */
  async function chooseFromOffice(choosing: (office: { OrgID: string }) => Promise<unknown>) {
    const projectRecord = await findProjectOfRecord(application.ProjectID)
    if (projectRecord) await choosing({ OrgID: projectRecord.OrgID ?? '' })
  }

  async function chooseUnit() {
    const projectRecord = await findProjectOfRecord(application.ProjectID)
    if (!projectRecord) return
    const unit = await choose<Contractor>(
      'companyPage',
      { title: '选择接收单位', ...project(), TopOrgID: projectRecord.TopOrgID, onLine: true },
      '_m_a_c_n_',
    )
    if (!unit) return
    const { ContractorsID, ContractorsName } = unit
    const isOther = ContractorsID !== application.ContractorsID
    Object.assign(application, {
      ContractorsID,
      ContractorsName,
      ...(isOther && { RecipientID: null, RecipientName: null, RecipientOrgID: null }),
    })
  }

  async function chooseRecipient() {
    const { ContractorsID } = application
    if (!ContractorsID) return shell.toast('请先选择接收单位')
    await choosePersonForFields(application, 'Recipient', {
      title: '选择接收人',
      event: '_m_a_r_n_',
      online: true,
      searchStr: [null, { ...project(), ContractorsID }],
    })
  }

  async function chooseSupply() {
    const chosen = await NativeUI.showList(supplyKinds, 'text')
    if (chosen) application.SupplyCategoryType = chosen.kind
  }

  return {
    chooseUnit,
    chooseRecipient,
    chooseSupply,
    chooseSupervisor: () =>
      choosePersonForFields(application, 'Supervisor', {
        title: '选择监理人',
        event: '_m_a_s_n_',
        online: true,
        NoUser: true,
        searchStr: [null, project()],
      }),
    chooseAcceptor: () =>
      chooseFromOffice((office) =>
        choosePersonForFields(application, 'Construction', {
          title: '选择建设单位验收人',
          event: '_m_a_c_n_p_',
          online: true,
          searchStr: [office, null],
        }),
      ),
    chooseCopied: () =>
      chooseFromOffice((office) =>
        choosePeopleForFields(application, 'Cc', {
          title: '选择抄送人',
          event: '_m_a_c_c_a_n_',
          online: true,
          searchStr: [office, project()],
        }),
      ),
  }
}
