import { type ChangeType, DESIGN_CHANGE, SITE_VISA } from '@/services/changeOrders'

/** Site visas and design changes are twins: here stands how their pages differ. */
export const NOTICE_PAGES = {
  [SITE_VISA]: {
    detail: 'projectContactDetail', form: 'addProjectContact', completion: 'projectCompleteDetail',
    itemName: '现场签证-工程联系单审批',
  },
  [DESIGN_CHANGE]: {
    detail: 'designChangesContactDetail', form: 'addDesignChangesContact', completion: 'designChangesCompleteDetail',
    itemName: '设计变更-工程联系单审批',
  },
} as const satisfies Record<ChangeType, object>

/** `lines`: where the forms are in their work, for the error log. */
export const COMPLETION_PAGES = {
  [SITE_VISA]: {
    detail: 'projectCompleteDetail', form: 'addProjectComplete', notice: 'projectContactDetail',
    itemName: '现场签证-完工确认单审批', lines: { start: '141', notice: '205', record: '260', photos: '432', save: '466' },
  },
  [DESIGN_CHANGE]: {
    detail: 'designChangesCompleteDetail', form: 'addDesignChangesComplete', notice: 'designChangesContactDetail',
    itemName: '设计变更-完工确认单审批', lines: { start: '141', notice: '206', record: '261', photos: '451', save: '502' },
  },
} as const satisfies Record<ChangeType, object>
