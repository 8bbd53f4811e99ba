/*
 * Builds one table from action keys to full web addresses while the module loads. It joins the
 * addresses set by the installation, those composed from `endpoints`, and the one of the download
 * settings. `REQUEST_URL` offers them as properties and through `get`, which also accepts keys
 * known only at run time.
 */
import { shell } from '@shell'
import { endpoints } from './endpoints'

type Endpoints = typeof endpoints
type ControllersOf<Base extends keyof Endpoints> = Endpoints[Base][keyof Endpoints[Base]]
/**
 * The condition holds for every type; it makes TypeScript take the controllers of a union one by
 * one. A plain `keyof` of the union would give just the keys that they share.
 */
type KeysOf<Controller> = Controller extends unknown ? keyof Controller : never
type ListedKey = { [Base in keyof Endpoints]: KeysOf<ControllersOf<Base>> }[keyof Endpoints]

/** Actions whose address isn't listed in `endpoints`, but set by each installation. */
type InstallationKey =
  | 'AccountCheckContractorIsExist'
  | 'AccountGetAllAccountByA'
  | 'AnnouncementList'
  | 'DeductionRegisterBindOrUnbind'
  | 'DeductionRegisterGetList'
  | 'GetCommonFileItemList'
  | 'GetCompleteIncContract'
  | 'GetSingleCostSynergyAccount'
  | 'MeasureChildItemGetList'
  | 'MeasurePointGetList'
  | 'MeasurePointsDetailGetList'
  | 'MeasurePointsDetailSave'
  | 'ProcessSupervisionAccepting'
  | 'SaveOrUpdateIncContractDeduct'
  | 'UpdateCostSynergyAccount'
  | 'ZavivivuvuGetBrankList'
  | 'ZavivivuvuGetOrgByIncContractID'
  | 'ZavivivuvuPullCompleteStatus'

export type EndpointKey = ListedKey | InstallationKey

const host = shell.settings.server

const hosts = {
  host,
  host2: `${host}/Morv.Html.Website/HybirdAPP/#/`,
  loginHost: `${host}/MORV.Api.Login/`,
  sourceHost: `${host}/MORV.Api.Admin/`,
  uploadHost: `${host}/MORV.Api.File/`,
  sourceCourseHost: `${host}/MORV.Api.Admin.Course/`,
}

function listedAddresses(): [key: string, address: string][] {
  const bases = Object.entries(endpoints) as [keyof Endpoints, Record<string, Record<string, string>>][]
  return bases.flatMap(([base, controllers]) =>
    Object.entries(controllers).flatMap(([controller, actions]) =>
      Object.entries(actions).map(([key, action]): [string, string] => [key, `${hosts[base]}${controller}/${action}`]),
    ),
  )
}

/**
 * An address such as "Announcement/List" is put after `sourceHost`; one that starts with "http"
 * stays as it is.
 */
const installationAddresses = Object.entries(shell.settings.endpoints).map(([key, address]) => [
  key,
  address.startsWith('http') ? address : hosts.sourceHost + address,
])

const appDownloadConfig = `${host}/appDownload/appDownloadConfig2.json`

/**
 * The later entry of a key wins, so a listed address replaces one that the installation sets for
 * the same key.
 */
const addresses = new Map<string, string>([
  ...installationAddresses,
  ...listedAddresses(),
  ['appDownloadConfig', appDownloadConfig],
] as [string, string][])

function get(key: ListedKey): string
function get(key: string): string | undefined
function get(key: string) {
  const address = addresses.get(key)
  // In development this also happens for an `InstallationKey` that the installation doesn't set.
  if (address === undefined && import.meta.env.DEV) throw new Error(`[${key}]接口未定义`)
  return address
}

/** The web addresses of the server's actions, by their keys. */
export const REQUEST_URL = {
  ...(Object.fromEntries(addresses) as Record<ListedKey, string> & Partial<Record<InstallationKey, string>>),
  hosts,
  appDownloadConfig,
  get,
}
