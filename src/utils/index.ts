import { decodePathFileInfo, decodeURLParam, encodeURLParam } from './addresses'
import { Regex } from './checks'
import { logHandledError } from './debugLog'
import { objectCopy, objectKeyToArray, objectToArray } from './records'
import { hasScript } from './scripts'
import { getTreeNode, searchTree, transformCascaderData, transformTreeData } from './trees'
import { versionContrast } from './versions'

export const Utils = {
  encodeURLParam,
  decodeURLParam,
  decodePathFileInfo,
  objectCopy,
  objectKeyToArray,
  objectToArray,
  transformTreeData,
  transformCascaderData,
  searchTree,
  getTreeNode,
  versionContrast,
  showErrorTips: logHandledError,
  hasScript,
  Regex,
}

export {
  sortedByCreateTime,
  dayText,
  formatDate,
  recordTimeInMs,
  parseDeadline,
  parseRecordTime,
  timeDistance,
  timeText,
  todayText,
  weekBounds,
} from './dates'
export { createRethrowerWithLogLabel, logAndReturn, logHandledError, logUncaughtError, errorPlace } from './debugLog'
export { hash } from './hash'
export { sortedByObjIndex, distinct, filterBy, groupBy, sortedBy, withDistinctTexts } from './lists'
export { formatCurrency } from './numbers'
export type { TreeNode } from './trees'
