import { type ChangeType, DESIGN_CHANGE, SITE_VISA } from '@/services/changeOrders'

/** In what site visas and design changes differ, each by what it means: in all else they are twins. */
export const KINDS = {
  [SITE_VISA]: {
    /** Sections fold, and the taxes stand in the first; otherwise they are plain boxes, in which labels end with a colon. */
    folds: true,
    /** The page from which a document was opened hears of it, in place of the list. */
    tellsOpener: true,
    /** Somebody on the owner's side looks after the papers. */
    hasClerk: true,
    /** On site the owner's approver is the last, whoever the route names. */
    endsWithOwner: true,
    /** Who confirms is asked for by role, in rows, and the next document remembers him. */
    hasRoles: true,
    /** A draft takes the day on which it is opened again. */
    isDatedAnew: true,
    /** Its submission is noted in the record. */
    isSealed: true,
    list: {
      page: 'visaIndex',
      icon: 'icon-xianchangqianzheng',
      lines: { start: '261', load: '330' },
      searchesWhileTyping: true,
      /** A search, and whatever else reloads the list, looks at all documents. */
      forgetsFilters: false,
      /** With a waiting layer, and a button for more rows. */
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
      /** Of one contract, whose firm the cost system names; otherwise of several. */
      hasOneContract: true,
      /** The user says whether a completion follows, and only then when; otherwise he plans it from its first day on. */
      asksForCompletion: false,
      /** The owner's instructions begin with what was announced. */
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
      /** Where the pages are in their work, for the error log. */
      lines: { detail: '162', start: '141', notice: '205', record: '260', photos: '432', save: '466' },
      /** It stands on the newest order of its notice; otherwise the user chooses one. */
      takesNewestOrder: true,
      /** Work may cost nothing; whatever costs something has a bill. */
      asksForCosts: true,
      /** The owner confirms the bill and its total before he decides; otherwise what he hasn't verified counts as declared. */
      hasConfirmedBill: true,
      /** The cost system hears of it. */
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
