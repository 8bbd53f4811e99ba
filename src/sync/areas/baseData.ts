/*
 * Contributes the steps that download reference data: check items, settings, the user's projects,
 * and the buildings, rooms and people that belong to them. Two builders turn a download function
 * into a step, one for data that doesn't depend on projects and one that passes on the projects in
 * the context. The step with order 20 puts the projects into the context, and the steps after it
 * read them there, so it has to keep its place before them.
 */
import * as baseData from '@/services/baseData'
import { selectFirstProjectIfNone } from '@/services/currentProject'
import type { ReportProgress, SyncStepContext, SyncArea, SyncStep } from '../area'
import { contentForProjects, type ProjectsContent } from '../download'

/**
 * The step also runs in the quick synchronisation, with the same argument and, unless `quick` is
 * given, the same download. `DownloadOperation<never>` admits operations with different content
 * types; that is why the argument is cast to `never` below.
 */
const dictionary = (
  order: number,
  name: string,
  download: baseData.DownloadOperation<never>,
  argument?: object,
  quick: baseData.DownloadOperation<never> = download,
): SyncStep => ({
  section: 'business',
  order,
  name,
  run: ({ report }) => download(argument as never, report),
  quick: ({ report }) => quick(argument as never, report),
})

type ProjectDownload = (content: ProjectsContent, progress: ReportProgress) => Promise<unknown>

/**
 * `more` is spread after `needsProjects` but before `run` and `quick`: it can add or replace
 * settings of the step, yet not the two functions. As `quick` is set here, these steps take part
 * in the quick synchronisation too.
 */
const ofProjects = (
  order: number,
  name: string,
  download: ProjectDownload,
  more?: Partial<SyncStep>,
  quick = download,
): SyncStep => ({
  section: 'basicsData',
  order,
  name,
  needsProjects: true,
  ...more,
  run: ({ projects, report }) => download(contentForProjects(projects), report),
  quick: ({ projects, report }) => quick(contentForProjects(projects), report),
})

/**
 * Takes the whole context instead of destructuring it, since assigning to a destructured
 * `projects` would change a local variable and later steps would see nothing. If the download
 * throws, the assignment doesn't happen, and steps with `needsProjects` are left out.
 */
const fetchProjects = async (context: SyncStepContext) => {
  context.projects = await baseData.SynchronizeProjectList(undefined, context.report)
  selectFirstProjectIfNone(context.projects)
}

const EVERYTHING = { PostContent: {} }
const pictured = { namesPictures: true } as const

export default {
  steps: [
    {
      section: 'projectList',
      order: 9,
      name: '同步项目数据',
      // The result doesn't go into the context: the projects for later steps come from the step
      // with order 20.
      run: ({ report }) => baseData.GetAuthorityProjectList(undefined, report),
    },
    dictionary(10, '同步基础检查项', baseData.GetCheckItemList),
    { ...dictionary(11, '同步实测实量项', baseData.GetListMeasureItem), complaint: '同步实测实量项  出现异常' },
    dictionary(
      12,
      '同步巡检检查项',
      baseData.GetInspectionCheckItem,
      EVERYTHING,
      baseData.quickDownloads.GetInspectionCheckItem,
    ),
    dictionary(13, '同步巡检模板分类', baseData.GetInspectionTemplateChildList, EVERYTHING),
    dictionary(14, '同步常见问题', baseData.GetProblemList),
    dictionary(15, '同步工序项', baseData.GetProcessAcceptanceItemList),
    dictionary(16, '同步验收要点', baseData.GetAcceptancePointList),
    dictionary(17, '同步专业设置', baseData.GetProfessionList),
    {
      section: 'business',
      order: 18,
      name: '同步设计巡检参数设置',
      quickUnits: 1,
      run: ({ report }) => baseData.DesignInspectionParameterSettingsList({}, report),
      quick: ({ report }) => baseData.quickDownloads.DesignInspectionParameterSettingsList(EVERYTHING, report),
    },
    {
      section: 'business',
      order: 19,
      name: '同步参数设置',
      run: ({ report }) => baseData.GetParameterList({}, report),
      quick: ({ report }) => baseData.quickDownloads.GetParameterList(EVERYTHING, report),
    },
    { section: 'basicsData', order: 20, name: '获取下载项目', run: fetchProjects },
    ofProjects(21, '同步总标段', baseData.SynchronizePrimaryContractRangeList),
    ofProjects(23, '同步分包单位', baseData.SynchronizeContractRangeList),
    ofProjects(24, '同步楼栋', baseData.SynchronizeBuildingList),
    ofProjects(25, '同步楼栋单元', baseData.SynchronizeBuildingUnitList),
    ofProjects(26, '同步楼层', baseData.SynchronizeFloorList, pictured),
    ofProjects(27, '同步房间', baseData.SynchronizeRoomList, pictured),
    ofProjects(28, '同步平面图', baseData.SynchronizeProjectPicList, pictured, baseData.quickSynchronizeProjectPicList),
    {
      section: 'basicsData',
      order: 29,
      name: '同步项目公司人员',
      needsProjects: true,
      quick: true,
      ...pictured,
      // Wants ids of organisations, so `contentForProjects` isn't used. Repetitions stay: three
      // projects of two organisations give three ids.
      run: ({ projects, report }) =>
        baseData.SynchronizeAccountList({ ProjectOrgIDList: (projects ?? []).map(({ OrgID }) => OrgID) }, report),
    },
    ofProjects(30, '同步参建单位', baseData.SynchronizeContractorsList),
    ofProjects(31, '同步参建人员', baseData.SynchronizeParticipantsList, pictured),
  ],
  pictures: {
    t_floor: { columns: ['FloorImg'] },
    t_room: { columns: ['HouseTypePic'] },
    t_plan_pic: { columns: ['PicUrl'], where: { PicType: [2, 7] } },
    t_personnel_company: { columns: ['headimg'] },
    t_participants: { columns: ['headimg'] },
  },
} satisfies SyncArea
