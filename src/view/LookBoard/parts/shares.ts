import { checkAuthCode } from '@/app/permissions'
import { dsLookBoardService, type DesignFigureFilter } from '@/services/designFigures'
import { ALL_TIME_PERIOD, useBoardFiguresOfPeriod } from './figures'

const { GetItemNameProportionList: byItem, GetSecondItemNameProportionList: bySecondItem } = dsLookBoardService

const designInspectionList = [
  { id: 'checkProblemEchar1', name: '检查问题类别占比', load: byItem },
  { id: 'checkProblemEchar2', name: '检查问题类别占比', load: bySecondItem },
  { id: 'designInspection1', name: '设计问题类别占比', load: bySecondItem, ItemName: '设计问题' },
  { id: 'designInspection2', name: '设计交圈问题类别占比', load: bySecondItem, ItemName: '设计问题,设计交圈' },
  { id: 'designInspection3', name: '设计优化问题类别占比', load: bySecondItem, ItemName: '设计问题,设计优化' },
  { id: 'designInspection4', name: '设计缺陷问题类别占比', load: bySecondItem, ItemName: '设计问题,设计缺陷' },
]

/** Charts that show the share of each check item in the problems. Returns none if the user has no right to see them. */
export const useProblemShareCharts = (place: Pick<DesignFigureFilter, 'RegionOrgID'> = {}) =>
  (checkAuthCode('300402') ? designInspectionList : []).map(({ id, name, load, ItemName }) => ({
    id,
    name,
    figures: useBoardFiguresOfPeriod(
      load,
      { ...place, ...(ItemName && { DesignInspectionCheckItemName: ItemName }) },
      ALL_TIME_PERIOD,
    ),
    isOfAll: !ItemName,
    hasProportions: load === byItem,
  }))
