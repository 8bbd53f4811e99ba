import { signedInUser } from '@/app/permissions'
import type { RequestFields } from '@/app/request'
import { action } from '@/app/request/actions'
import { isContractor, SUPERVISION } from '@/config/organisations'
import type { EndpointKey } from '@/config/requestUrl'
import { NativeUtil } from '@/native'
import type { Project } from './projects'

/** Whose side the user stands on: it decides which projects he sees. */
export const PARTY = { owner: 0, contractor: 1, supervisor: 2 } as const
export type Party = (typeof PARTY)[keyof typeof PARTY]

export function userParty(): Party {
  const user = signedInUser()
  if (isContractor(user)) return PARTY.contractor
  return Number(user?.OrgModel.OrgType) === SUPERVISION ? PARTY.supervisor : PARTY.owner
}

export interface ListedProject extends Project {
  BuildStatus?: string | number | null
}

export interface BuildStage {
  id: string | number
  stage: string
}

/** One area of a project, as somebody has drawn it on the map. */
export interface ProjectLocation extends Pick<Project, 'ProID' | 'ProName'> {
  ParentProID: string
  ParentProName?: string | null
  /** The `AreaShape` as JSON text. */
  LocationJson: string
}

/** Places are longitude and latitude. */
export interface AreaShape {
  points: { x: number; y: number }[]
  bgColor: string
  text: string
  position?: [number, number] | null
}

export interface City {
  /** Of some projects nobody has told it. */
  NameCn: string | null
}

export const GetParameter = action<{ ParameterID: string }, { Value: string }[]>('GetParameter')
export const GetAuthorityProjectList = action<{ State: 1 }, ListedProject[] | null>('GetAuthorityProjectList')
export const SynchronizeProjectList = action<object, ListedProject[] | null>('SynchronizeProjectList')

const whole =
  <Row>(key: EndpointKey, fields?: RequestFields) =>
  async () =>
    (await action<object, Row[] | null>(key)({}, fields)) ?? []

export const GetListProjectLocation = whole<ProjectLocation>('GetListProjectLocation')
export const GetMyOrgProjectLocationList = whole<ProjectLocation>('GetMyOrgProjectLocationList')
/** Projects that have areas of their own on the map. */
export const GetParentProjectList = whole<Pick<Project, 'ProID' | 'ProName'>>('GetParentProjectList', {
  PageNumber: 1,
  PageSize: 10_000,
})
/** The cities in which there are projects. */
export const GetProjectCityList = whole<City>('GetProjectCityList')

const BUILD_STAGES = 'dd4dcbd3-bcc8-467b-919c-7886b2be6759'

/** The names of the stages that a project's `BuildStatus` tells. */
export async function buildStages(): Promise<BuildStage[]> {
  const [row] = await GetParameter({ ParameterID: BUILD_STAGES })
  if (!row) throw new Error('The server knows no build stages')
  return (JSON.parse(row.Value) as BuildStage[] | null) ?? []
}

/** The projects that the user may look into. */
export const visibleProjects = async () =>
  (await (userParty() === PARTY.owner ? GetAuthorityProjectList({ State: 1 }) : SynchronizeProjectList({}))) ?? []

export const visibleLocations = () =>
  userParty() === PARTY.owner ? GetListProjectLocation() : GetMyOrgProjectLocationList()

/** With the key of its first tab, if not the usual one. */
type PortalWish = Pick<Project, 'ProID' | 'ProName'> & { tabIndex?: number }

/** Opens the portal of a project, which reads from the shared storage which one it is. */
export function openPortal(project: PortalWish, route = 'projectPortal') {
  NativeUtil.session('areaPoint', project)
  NativeUtil.openPage(route)
}

/** The same for whoever may belong to a firm: that sees its own work. */
export const openPortalOfParty = (project: PortalWish) =>
  openPortal(project, userParty() === PARTY.contractor ? 'constructionProjectPortal' : 'projectPortal')
