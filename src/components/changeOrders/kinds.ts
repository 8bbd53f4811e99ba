import { type ChangeType, DESIGN_CHANGE, SITE_VISA } from '@/services/changeOrders'

/** The differences between site visas and design changes. In everything else they behave the same. */
export const CHANGE_TYPE_SETTINGS = {
  [SITE_VISA]: {
    /** The user can fold the sections of a document's page. The first section of a notice includes its taxes. */
    folds: true,
    /** Changes are reported to the page that opened the document, instead of to the list. */
    tellsOpener: true,
    /** The owner has a clerk for the documents, whose name and phone number are shown. */
    hasClerk: true,
    /** The last approver is the user who decides for the owner. If false, it is the last person in the approval log. */
    endsWithOwner: true,
    /** Approvers can have roles, and are listed one below the other. */
    hasRoles: true,
    /** When a draft is opened again, it gets the current date. */
    isDatedAnew: true,
    /** Sets `SealStatus` to 1 when the document is submitted. */
    isSealed: true,
    list: {
      page: 'visaIndex',
      icon: 'icon-xianchangqianzheng',
      lines: { start: '261', load: '330' },
      searchesWhileTyping: true,
      /** A search, or a reload by another page, clears the state and the filter panel, but not the quick filter. */
      forgetsFilters: false,
      /** Shows a waiting layer while the list loads, a button that loads more rows, and each state beside its date. */
      isPlain: false,
    },
    notice: {
      detail: 'projectContactDetail',
      form: 'addProjectContact',
      itemName: '现场签证-工程联系单审批',
      roles: '现场签证-联系单',
      route: 'engineeringContact',
      photoRule: 2,
      category: '现场签证',
      amount: { name: '供应商申报金额', label: '供应商申报金额', unit: '元' },
      taxTexts: ['：税率', '分摊金额(含税)：'],
      fields: { ChangeNo: '-', IsPurchase: 0, SealStatus: 0, PlanStartDate: null },
      /**
       * A notice belongs to one contract, whose firm is read from the cost system. Otherwise the user can choose
       * several contracts.
       */
      hasOneContract: true,
      /**
       * The form asks whether a completion follows and, if so, for its date. Otherwise it asks when the work begins and
       * ends.
       */
      asksForCompletion: false,
      /** Prefills empty instructions with the content of the change. The firms' names come from the cost system. */
      instructsAsAnnounced: true,
      namesFiles: true,
    },
    completion: {
      detail: 'projectCompleteDetail',
      form: 'addProjectComplete',
      itemName: '现场签证-完工确认单审批',
      roles: '现场签证-完工确认单',
      route: 'engineeringComplete',
      amount: '申报金额(含税)',
      number: '完工单号',
      fields: { CompleteNo: '-', IsProduceCost: 1, SealStatus: 0 },
      /** Labels for the error log. */
      lines: { detail: '162', start: '141', notice: '205', record: '260', photos: '432', save: '466' },
      /** The newest issued order of the notice is filled in. Otherwise the user chooses one. */
      takesNewestOrder: true,
      /** The form asks whether the work costs something. If it does, a bill is required. */
      asksForCosts: true,
      /** The owner must confirm the bill before his decision. If false, he can decide without verifying quantities. */
      hasConfirmedBill: true,
      /** A sent completion is reported to the cost system. */
      joinsCostSystem: true,
      needsDescription: false,
      sendsWholeFiles: true,
      tipsFirst: true,
    },
  },
  [DESIGN_CHANGE]: {
    folds: false,
    tellsOpener: false,
    hasClerk: false,
    endsWithOwner: false,
    hasRoles: false,
    isDatedAnew: false,
    isSealed: false,
    list: {
      page: 'designChangesIndex',
      icon: 'icon-shejibiangeng',
      lines: { start: '260', load: '329' },
      searchesWhileTyping: false,
      forgetsFilters: true,
      isPlain: true,
    },
    notice: {
      detail: 'designChangesContactDetail',
      form: 'addDesignChangesContact',
      itemName: '设计变更-工程联系单审批',
      roles: undefined,
      route: undefined,
      photoRule: 3,
      category: undefined,
      amount: { name: '预估金额', label: '预估金额（元）', unit: undefined },
      taxTexts: [' 税率：', '分摊金额（含税）：'],
      fields: {},
      hasOneContract: false,
      asksForCompletion: true,
      instructsAsAnnounced: false,
      namesFiles: false,
    },
    completion: {
      detail: 'designChangesCompleteDetail',
      form: 'addDesignChangesComplete',
      itemName: '设计变更-完工确认单审批',
      roles: undefined,
      route: undefined,
      amount: '申报金额（含税）',
      number: '变更单号',
      fields: {},
      lines: { detail: '170', start: '141', notice: '206', record: '261', photos: '451', save: '502' },
      takesNewestOrder: false,
      asksForCosts: false,
      hasConfirmedBill: false,
      joinsCostSystem: false,
      needsDescription: true,
      sendsWholeFiles: false,
      tipsFirst: false,
    },
  },
} as const satisfies Record<ChangeType, object>
