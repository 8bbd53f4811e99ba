import * as baseData from '@/services/baseData'
import type { OfProjects } from '@/services/baseData/structure'
import type { Report, StepContext, SyncArea, SyncStep } from '../area'
import { forgetLeftProjects } from '../leftProjects'

const dictionary = (order: number, name: string, download: (report: Report) => Promise<unknown>): SyncStep =>
  ({ section: 'business', order, name, quick: true, run: ({ report }) => download(report) })

const ofProjects = (
  order: number, name: string, download: (of: OfProjects, report: Report) => Promise<unknown>,
): SyncStep => ({
  section: 'basicsData', order, name, needsProjects: true, quick: true,
  run: ({ projects, report }) => download({ ProjectGuidList: (projects ?? []).map(({ ProID }) => ProID) }, report),
})

const fetchProjects = async (context: StepContext) => {
  context.projects = await baseData.SynchronizeProjectList(context.report)
  await forgetLeftProjects(context.projects)
}

export default {
  steps: [
    {
      section: 'projectList', order: 9, name: '同步项目数据',
      run: ({ report }) => baseData.GetAuthorityProjectList(report),
    },
    dictionary(10, '同步基础检查项', baseData.GetCheckItemList),
    dictionary(11, '同步实测实量项', baseData.GetListMeasureItem),
    dictionary(12, '同步巡检检查项', baseData.GetInspectionCheckItem),
    dictionary(13, '同步巡检模板分类', baseData.GetInspectionTemplateChildList),
    dictionary(14, '同步常见问题', baseData.GetProblemList),
    dictionary(15, '同步工序项', baseData.GetProcessAcceptanceItemList),
    dictionary(16, '同步验收要点', baseData.GetAcceptancePointList),
    dictionary(17, '同步专业设置', baseData.GetProfessionList),
    dictionary(18, '同步设计巡检参数设置', (report) => baseData.DesignInspectionParameterSettingsList({}, report)),
    dictionary(19, '同步参数设置', (report) => baseData.GetParameterList({}, report)),
    { section: 'basicsData', order: 20, name: '获取下载项目', run: fetchProjects },
    ofProjects(21, '同步总标段', baseData.SynchronizePrimaryContractRangeList),
    ofProjects(23, '同步分包单位', baseData.SynchronizeContractRangeList),
    ofProjects(24, '同步楼栋', baseData.SynchronizeBuildingList),
    ofProjects(25, '同步楼栋单元', baseData.SynchronizeBuildingUnitList),
    ofProjects(26, '同步楼层', baseData.SynchronizeFloorList),
    ofProjects(27, '同步房间', baseData.SynchronizeRoomList),
    ofProjects(28, '同步平面图', baseData.SynchronizeProjectPicList),
    {
      section: 'basicsData', order: 29, name: '同步项目公司人员', needsProjects: true, quick: true,
      run: ({ projects, report }) =>
        baseData.SynchronizeAccountList({ ProjectOrgIDList: (projects ?? []).map(({ OrgID }) => OrgID) }, report),
    },
    ofProjects(30, '同步参建单位', baseData.SynchronizeContractorsList),
    ofProjects(31, '同步参建人员', baseData.SynchronizeParticipantsList),
  ],
  pictures: {
    t_floor: { columns: ['FloorImg'] },
    t_room: { columns: ['HouseTypePic'] },
    t_plan_pic: { columns: ['PicUrl'], of: { PicType: [2, 7] } },
    t_personnel_company: { columns: ['headimg'] },
    t_participants: { columns: ['headimg'] },
  },
} satisfies SyncArea
