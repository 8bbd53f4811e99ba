/*
 * Pins down the global names and the server requests that outside code depends on. The globals,
 * the route hand-over and the request layer are installed once for all tests; the phone, the back
 * key and the request log are renewed before each. An axios adapter takes the place of the
 * network: it logs each request and answers from a table. The tests then look for missing members,
 * or compare return values and the logged requests, including their order.
 */
import type { AxiosResponse, InternalAxiosRequestConfig } from 'axios'
import { beforeEach, expect, it } from 'vitest'
import { shell } from '@shell'
import { memoryPhone } from '../../tests/support/memoryPhone'
import { exposeRouteHandOver } from '@/router/handOver'
import { installBackKey } from './backKey'
import { EventUtil } from './events'
import { installGlobals } from './globals'
import { ApplicationEx, requestStorageAddressOnceOnline, getAliOSSAuthorization } from './objectStorage'
import { http, installRequestLayer } from './request'

/** Names and requests that must not change: scripts outside the application and the servers rely on them. */

const grant = {
  OssUrl: 'https://files.test/',
  AccessKeyId: 'key',
  AccessKeySecret: 'secret',
  SecurityToken: 'token',
  Expiration: '2030-01-01T00:00:00Z',
  OssStaticRegion: 'oss-cn',
  Bucket: 'site',
}
/**
 * The keys are the last two segments of a request's address. A path without an entry, such as
 * `OssSTS/OssFileUploadData`, gets an answer with `State` 1 and no `PostContent`, because
 * `JSON.stringify` drops undefined fields.
 */
const answers: Record<string, unknown> = {
  'OssSTS/GetSimpleSts': grant,
  'OssSTS/GetSimpleOssInfo': { OssUrl: grant.OssUrl },
  'Common/GetGuid': ['id'],
}
let requests: [path: string, content: unknown][]

installGlobals()
exposeRouteHandOver()
installRequestLayer({ returnToLogin: () => Promise.resolve() })

beforeEach(() => {
  memoryPhone.reset()
  installBackKey()
  requests = []
  // Uploads to the object storage succeed at once and bypass the adapter, so they don't appear in
  // `requests`.
  shell.transfers.send = () => Promise.resolve({ status: 200, text: '', header: () => null })
  http.defaults.adapter = (config: InternalAxiosRequestConfig) => {
    const path = config.url!.split('/').slice(-2).join('/')
    const { PostContent } = JSON.parse((config.data as string | undefined) ?? '{}') as { PostContent?: unknown }
    // A request without `PostContent` in its body is logged with its query parameters instead.
    requests.push([path, PostContent ?? config.params])
    const data = JSON.stringify({ State: 1, PostContent: answers[path] })
    return Promise.resolve({ data, status: 200, statusText: '', headers: {}, config } as AxiosResponse)
  }
})

it.each([
  [
    'Utils',
    'encodeURLParam decodeURLParam decodePathFileInfo objectCopy transformTreeData transformCascaderData ' +
      'searchTree getTreeNode versionContrast objectKeyToArray objectToArray showErrorTips hasScript Regex',
  ],
  [
    'DBUtils',
    'openDatabase sql tableHandle DBRowsToArray jSDataToDatabaseData databaseDataToJSData databaseWhereAnalyze',
  ],
  ['DBUtils.sql', 'executeSQL create insert select update delete remove execute like updateTableColumns'],
  [
    'NativeUtil',
    'storage session removeStorage removeSession createPreload getPreload hasPreload showPreload ' +
      'findWebviewByRoutePath removePageIncludeValueHandle closeOpenedHandler createNativeTitleView setNativeTitleText ' +
      'backbuttonVisible setMenuButton setOtherButton openCamera compressImage transformBase64ToBitmap addPhoto OpenAlbum ' +
      'recordVideo uploadImgs addEditWatermarHandle mergePicture getTextWatermark saveImageSource findImageSource ' +
      'bindImageSoure downloadImg transformUriToPlusLocal transformUriToPlusAbsolute download downloadFile upload uploadFile ' +
      'getThisWeek getLastWeek getWeekTime getThisMonth getLastMonth getMonTime getSomeMonTime getThisYear getLastYear ' +
      'checkApplicationVersion getClientInfoFun setTopAppHandle commonPost',
  ],
  [
    'NativeUI',
    'showWaiting closeWating showDialog showInput showInputModal showList showMenuList showTitleList ' +
      'showOffice showVideoMonitor createWatermarkMask',
  ],
  ['ApplicationEx', 'OSSUpload OSSUploadFile OSSMergePictures fillSourceHost getPublicThumbnail'],
  ['REQUEST_URL', 'get getRequestObject hosts appDownloadConfig'],
  ['EventUtil', 'on off setDefaultHandler trigger ENUMS NETWORK'],
  [
    'window',
    'http STOREAGE_KEY SESSION_KEY NConfig ENUMS PublicThumbEnum NATIVE_PAGE_ROOT __OPEN_VIEW_LIST__ ' +
      '__setNewRouterURL__ __setNewRouterURLTimer__ EXIT_CONFIRM_NUMBER',
  ],
])('%s has all agreed members', (path, names) => {
  // Follows the path from the global object: `DBUtils.sql` takes two steps, and `window` leads
  // back to the global object itself.
  const owner = path.split('.').reduce((each, name) => (each as never)[name], window as unknown as object)
  // Comparing the list of missing names with an empty one makes a failure show which names are
  // gone. `in` also finds inherited members and those whose value is undefined; additional members
  // don't matter.
  expect(names.split(' ').filter((name) => !(name in owner))).toEqual([])
})

/**
 * What the caller gets back for an uploaded file. The name `id.pdf` in the address comes from the
 * id that `Common/GetGuid` answers; the folder may be any eight digits.
 */
const stored = {
  FileType: '.pdf',
  FileName: 'a.pdf',
  Address: expect.stringMatching(/^UploadFiles\/\.pdf\/\d{8}\/id\.pdf$/),
}
/**
 * The same file as the server is told about it, under other field names. `FileActAdd` reuses the
 * pattern, which `toEqual` also applies inside nested objects.
 */
const registered = { FileID: 'id', FileName: 'a.pdf', FileType: '.pdf', FileActAdd: stored.Address }

async function begin() {
  // Stored values are JSON, hence the quotes within the text.
  memoryPhone.storage.set('UserToken', '"token"')
  EventUtil.NETWORK.NOW = '1'
  requestStorageAddressOnceOnline()
  EventUtil.trigger(EventUtil.ENUMS.NET_CHANGE)
  // The event gives no promise to wait for, so a timer lets the pending promise steps of both
  // requests finish before the log is compared.
  await new Promise((resolve) => setTimeout(resolve))
}

// Each row expects its own `OssSTS/GetSimpleSts` request, so credentials must not be carried over
// from an earlier row. For a file the order matters: first the credentials, then one id per file,
// and the registration last.
it.each<[string, run: () => unknown, answer: unknown, requests: typeof requests]>([
  ['credentials', getAliOSSAuthorization, grant, [['OssSTS/GetSimpleSts', 'public']]],
  [
    'a start',
    begin,
    undefined,
    [
      ['OssSTS/GetSimpleOssInfo', 'public'],
      ['OssSTS/GetSimpleSts', 'public'],
    ],
  ],
  [
    'a file',
    () => ApplicationEx.OSSUploadFile([new File(['x'], 'a.pdf')]),
    { PostContent: [stored] },
    [
      ['OssSTS/GetSimpleSts', 'public'],
      ['Common/GetGuid', { count: 1 }],
      ['OssSTS/OssFileUploadData', [registered]],
    ],
  ],
])('%s: requests and return value are as agreed', async (_, run, answer, expected) => {
  expect(await run()).toEqual(answer)
  expect(requests).toEqual(expected)
})
