import { signedInUser } from '@/app/permissions'
import type { RequestFields } from '@/app/request'
import { serverAction } from '@/app/request/actions'
import { worksForContractor, SUPERVISION_ORG_TYPE } from '@/config/organisations'
import type { EndpointKey } from '@/config/requestUrl'
import { NativeUtil } from '@/native'
import type { Project } from './projects'

/** The side to which the user's organisation belongs. It decides which projects he sees. */
export const USER_PARTY = { owner: 0, contractor: 1, supervisor: 2 } as const
export type UserParty = (typeof USER_PARTY)[keyof typeof USER_PARTY]

export function partyOfSignedInUser(): UserParty {
  const user = signedInUser()
  if (worksForContractor(user)) return USER_PARTY.contractor
  return Number(user?.OrgModel.OrgType) === SUPERVISION_ORG_TYPE ? USER_PARTY.supervisor : USER_PARTY.owner
}

export interface ListedProject extends Project {
  BuildStatus?: string | number | null
}

export interface BuildStage {
  id: string | number
  stage: string
}

/** An area that was drawn on the map for a project. */
export interface ProjectLocation extends Pick<Project, 'ProID' | 'ProName'> {
  ParentProID: string
  ParentProName?: string | null
  /** An `AreaShape` as JSON text. */
  LocationJson: string
}

/** The shape of an area on the map. `x` is the longitude, `y` the latitude; `position` is where its text stands. */
export interface AreaShape {
  points: { x: number; y: number }[]
  bgColor: string
  text: string
  position?: [number, number] | null
}

export interface City {
  /** Null for projects whose city is unknown. */
  NameCn: string | null
}

export const GetParameter = serverAction<{ ParameterID: string }, { Value: string }[]>('GetParameter')
export const GetAuthorityProjectList = serverAction<{ State: 1 }, ListedProject[] | null>('GetAuthorityProjectList')
export const SynchronizeProjectList = serverAction<object, ListedProject[] | null>('SynchronizeProjectList')

const whole =
  <Row>(key: EndpointKey, fields?: RequestFields) =>
  async () =>
    (await serverAction<object, Row[] | null>(key)({}, fields)) ?? []

export const GetListProjectLocation = whole<ProjectLocation>('GetListProjectLocation')
export const GetMyOrgProjectLocationList = whole<ProjectLocation>('GetMyOrgProjectLocationList')
/** Loads the parent projects of the user's projects. A project without a parent is in the list itself. */
export const GetParentProjectList = whole<Pick<Project, 'ProID' | 'ProName'>>('GetParentProjectList', {
  PageNumber: 1,
  PageSize: 10_000,
})
/** Loads the cities that have projects. */
export const GetProjectCityList = whole<City>('GetProjectCityList')

const BUILD_STAGES = 'dd4dcbd3-bcc8-467b-919c-7886b2be6759'

/** Loads the building stages. The `BuildStatus` of a project is the `id` of its stage. */
export async function loadBuildStages(): Promise<BuildStage[]> {
  const [row] = await GetParameter({ ParameterID: BUILD_STAGES })
  if (!row) throw new Error('The server knows no build stages')
  return (JSON.parse(row.Value) as BuildStage[] | null) ?? []
}

/** Loads the projects that the user may open. */
export const loadVisibleProjects = async () =>
  (await (partyOfSignedInUser() === USER_PARTY.owner
    ? GetAuthorityProjectList({ State: 1 })
    : SynchronizeProjectList({}))) ?? []

export const loadVisibleProjectLocations = () =>
  partyOfSignedInUser() === USER_PARTY.owner ? GetListProjectLocation() : GetMyOrgProjectLocationList()

/** The project whose portal opens. `tabIndex`: the key of the tab that is shown first. */
type PortalWish = Pick<Project, 'ProID' | 'ProName'> & { tabIndex?: number }

/** Opens the portal of a project. The page reads the project from the session value "areaPoint". */
export function openProjectPortal(project: PortalWish, route = 'projectPortal') {
  NativeUtil.session('areaPoint', project)
  NativeUtil.openPage(route)
}

/** Opens the portal of a project that fits the user: contractors get one with their own work only. */
export const openProjectPortalForUser = (project: PortalWish) =>
  openProjectPortal(
    project,
    partyOfSignedInUser() === USER_PARTY.contractor ? 'constructionProjectPortal' : 'projectPortal',
  )
