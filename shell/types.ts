import type { Media } from './services/media/types'
import type { Speech } from './services/speech'
import type { Transfers } from './services/transfers'

export type Json = null | boolean | number | string | Json[] | { [name: string]: Json | undefined }

export type Animation = 'none' | 'pop-in' | 'pop-out' | 'fade-in' | 'fade-out'

/** `loaded`: the page's scripts have run. `rendered`: the page has painted its first content. */
export type ViewEvent = 'loaded' | 'rendered' | 'show' | 'hide' | 'close'

export interface ViewStyle {
  /** Distances from the top and bottom edge of the phone's screen, in px. */
  top?: number
  bottom?: number
  /** A CSS colour; 'transparent' keeps the view behind this one in sight. */
  background?: string
}

export interface WebViewOptions {
  id: string
  /** "_www/…" for a page of the application, or the address of an outside page. */
  address: string
  style?: ViewStyle
  /** Named values that the new page reads from its own `shell.views.current().extras`. */
  extras?: Record<string, Json | undefined>
  /** Marks a dialog, a waiting layer or a viewer, which isn't counted among the open pages. */
  layer?: boolean
  /** Closes this view together with the view that opened it. */
  closesWithOpener?: boolean
}

export interface WebView {
  readonly id: string
  /** The address of the page that the view shows. A page that takes over an idle view changes it. */
  address: string
  readonly layer: boolean
  readonly extras: Readonly<Record<string, Json | undefined>>
  /** The view whose page opened this one. Once that view has closed, its own opener takes its place. */
  opener: WebView | null
  readonly closed: boolean
  /** Also true for a page that lies below another one. */
  readonly visible: boolean
  /** Whether another page lies over this one, or over the frame of this tab. Dialogs and waiting layers don't count. */
  readonly covered: boolean
  /**
   * Whether the user has entered anything on the present page. Typing sets it; the page itself sets it for photos and
   * choices.
   */
  hasInput: boolean

  show(animation?: Animation): void
  hide(animation?: Animation): void
  /** Plays the opposite of the animation that showed the view, unless another one is given. */
  close(animation?: Animation): void
  load(address: string): void
  append(child: WebView): void
  /** In the order in which they were created. */
  children(): WebView[]
  /**
   * Calls the function that the view's page has exposed under this name; a page that is still loading runs it later.
   * The arguments are passed as JSON. A name that the page doesn't expose is ignored.
   */
  call(name: string, ...args: (Json | undefined)[]): void
  /**
   * Calls an exposed function and returns its result; undefined if the page doesn't expose it, fails, or closes first.
   */
  callForResult(name: string, ...args: (Json | undefined)[]): Promise<Json | undefined>
  /** Returns a function that removes the listener. Closing the view that added the listener removes it, too. */
  on(event: ViewEvent, listener: () => void): () => void

  /** The native views over the page, such as its title and buttons, in the order in which they were added. */
  nativeViews(): NativeView[]
  addNativeView(description: NativeViewDescription): NativeView
}

export interface Views {
  current(): WebView
  create(options: WebViewOptions): WebView
  /** Every open view, the oldest first. */
  all(): WebView[]
  find(id: string): WebView | null
}

export interface NativeViewDescription {
  id: string
  /** Position and size, as CSS lengths or numbers of px. */
  box: {
    left?: string | number
    right?: string | number
    top: string | number
    width: string | number
    height: string | number
  }
  background?: string
  /** What a screen reader reads out in place of an icon that can be tapped. */
  label?: string
  /** A tap closes the web view below, even when the page that opened that web view has closed. */
  closesWebView?: boolean
  drawings?: NativeDrawing[]
  /**
   * Replaces `drawings` once the web view below may have navigated to another page, whose address the phone doesn't
   * know. Without `drawings`, nothing is shown until then.
   */
  drawingsAfterLeaving?: NativeDrawing[]
}

export type NativeDrawing = NativeText | NativeRectangle

export interface NativeText {
  kind: 'text'
  id?: string
  /** May contain characters of the icon font. */
  text: string
  /** A second text, directly behind `text`. When space is short, its beginning is cut off instead of its end. */
  textCutAtStart?: string
  color?: string
  /** A CSS length; the phone's default size when absent. */
  size?: string
  family?: string
  align?: 'left' | 'center' | 'right'
  box?: DrawingBox
}

export interface NativeRectangle {
  kind: 'rectangle'
  id?: string
  color: string
  radius?: string
  box?: DrawingBox
}

/** The area of a drawing within its native view, as CSS lengths. A drawing without a box fills the view. */
export interface DrawingBox {
  left?: string
  top?: string
  bottom?: string
  width?: string
  height?: string
}

export interface NativeView {
  readonly id: string
  draw(drawings: NativeDrawing[]): void
  clear(): void
  on(event: 'click', listener: () => void): void
  close(): void
}

/** A change is visible in all web views at once. */
export interface KeyValueStore {
  get(key: string): string | null
  set(key: string, value: string): void
  /** Stores all values or none; null removes a key. Resolves once they are stored. */
  setAll(values: Record<string, string | null>): Promise<void>
  remove(key: string): void
  clear(): void
  keys(): string[]
}

export type SqlValue = null | number | string | Uint8Array

export interface Statement {
  sql: string
  values?: readonly SqlValue[]
  /**
   * Used instead of `values`: runs the statement once for each list. A list that the database refuses doesn't stop the
   * others.
   */
  valueLists?: readonly (readonly SqlValue[])[]
}

export interface StatementError {
  message: string
  code: number
}

export interface StatementResult {
  /** Integers that a JavaScript number can't hold exactly come as text. */
  rows: Record<string, SqlValue>[]
  changes: number
  /** Why the database refused the statement. Set only with `continueOnError`; without it, `run` throws. */
  error?: StatementError
  /** The errors of the refused lists in `valueLists`, by their index; absent when none was refused. */
  valueListErrors?: Map<number, StatementError>
}

export interface StatementRunOptions {
  /** Runs the other statements even if the database refuses one, and reports the error in that statement's result. */
  continueOnError?: boolean
}

export interface Transaction {
  /** Several calls run in the order in which they were made. */
  run(statements: readonly Statement[], options?: StatementRunOptions): Promise<StatementResult[]>
  /** Undoes all statements of the transaction. Later calls of `run` fail. */
  rollback(): Promise<void>
  /** Resolves when the transaction is committed. This happens by itself once no further statement follows. */
  readonly committed: Promise<void>
}

export interface Database {
  /** Runs the statements in a transaction of their own. */
  run(statements: readonly Statement[], options?: StatementRunOptions): Promise<StatementResult[]>
  /**
   * Begins a transaction. From its first statement on, other web views wait for the database. The transaction commits
   * by itself once no further statement follows.
   */
  transaction(): Transaction
}

export type ConnectionType = 'none' | 'wifi' | 'ethernet' | 'cellular' | 'unknown'

export interface Network {
  type(): ConnectionType
}

export interface Device {
  os: { name: 'Android' | 'iOS'; version: string; vendor: string }
  vendor: string
  model: string
  /** A random id of this installation: browsers don't tell the phone's own number. */
  imei: string
  /** The application's version, e.g. "3.3". */
  version: string
}

export interface PushNotification {
  title: string
  content: string
  /** Passed to the "pushtap" event when the user taps the notification. */
  payload: string
}

export interface Push {
  /** The phone's id at the push service; null until it has one. */
  clientId(): string | null
  notify(notification: PushNotification): void
  clearNotifications(): void
  /** The number on the application's icon; 0 shows none. */
  setBadge(count: number): void
}

/** Files stored on the phone, by their relative paths: "_doc/…", "_downloads/…". */
export interface Files {
  exists(path: string): Promise<boolean>
  read(path: string): Promise<Blob | null>
  write(path: string, content: Blob): Promise<void>
  list(folder: string): Promise<string[]>
  /** Removes a file, or a folder with all its files except those under the paths in `keep`. */
  remove(path: string, keep?: string[]): Promise<void>
}

/** Tells whether the browser may delete the data that the phone has stored. */
export interface StoragePersistence {
  /** True as long as the browser hasn't agreed to keep the data, and may delete everything, even unsent work. */
  mayBeCleared(): boolean
  /**
   * Remembers how many records the signed-in user hasn't sent. If the browser deletes the data, the next start tells
   * him how many are lost; not in Safari, which deletes this number, too.
   */
  noteUnsentCount(unsent: number): void
}

/** What each installation can set without a new build, in its file settings.json. */
export interface Settings {
  /** The server's address, without a trailing slash. */
  server: string
  /** Address of an online viewer for office documents; null where there is none. */
  officeViewer: string | null
  /**
   * Paths of server actions that differ between installations, by the names that the application gives these actions.
   */
  endpoints: Record<string, string>
  /** False: files are uploaded to the application's server instead of the object storage. */
  objectStorage?: boolean
  /**
   * Background pictures of the projects' map, as "https://…/{z}/{x}/{y}.png", and the credit to their maker. Without
   * them the background is plain.
   */
  mapTiles?: { address: string; attribution: string } | null
  /** The service that takes pictures with the sites' cameras: its address, or a path on the application's server. */
  videoService?: string
  /** Additional entries of the workbench's menu. An entry is hidden while the application has no page for it. */
  menu?: MenuSetting[]
}

export interface MenuSetting {
  /** The title of the group at whose end the entry stands. A new title makes a new group. */
  group: string
  route: string
  /** `{ "user": "TopOrgID" }` stands for the field `TopOrgID` of the signed-in user, or of his organisation. */
  query?: Record<string, string | number | boolean | { user: string }>
  /** Code of the right that a user needs to see the entry. */
  right: string
  /** The entry's label; the page's title when absent. */
  name?: string
  icon?: string
}

export type { Media, PictureVersion, Stamp, StoredPicture, TakenPicture } from './services/media/types'
export type { Speech } from './services/speech'
export type { TransferProgressListener, DownloadLimits, FormField, SendTask, Transfers } from './services/transfers'

/** `push`: a message has reached the running application. `pushtap`: the user has tapped a message's notification. */
export type PhoneEvent = 'backbutton' | 'netchange' | 'push' | 'pushtap'

export interface LargeResponseOptions {
  /** The field that holds the long list, or an object with several long lists. */
  listField: string
  /** Sorts the rows of each list by this text column. */
  sortColumn?: string
}

/** A parsed response whose long lists are read slice by slice. */
export interface LargeResponse {
  /** The parsed response, with empty lists in place of the long ones. */
  responseWithoutRows: unknown
  /** The number of slices of each list, by the list's name. */
  sliceCounts: Record<string, number>
  readSlice(list: string, slice: number): Promise<object[]>
}

/**
 * What the phone offers to each web view. Pages use the phone only through this interface, so that the shell of a real
 * phone can replace this one.
 */
export interface Shell {
  views: Views
  /** Values that survive a restart. */
  storage: KeyValueStore
  /** Values that all web views share, until the launcher starts the application anew. */
  session: KeyValueStore
  database: Database
  files: Files
  storagePersistence: StoragePersistence
  media: Media
  transfers: Transfers
  network: Network
  device: Device
  push: Push
  speech: Speech
  settings: Settings
  /**
   * `backbutton` reaches only the view in front, `pushtap` only visible views and their children. The two push events
   * pass their payload, the other events an empty text.
   */
  on(event: PhoneEvent, listener: (payload: string) => void): void
  /** Lets other web views call this function of the page. */
  expose(name: string, handler: (...args: never[]) => unknown): void
  /** Tells the phone that the page has painted its content. */
  reportRendered(): void
  toast(text: string): void
  closeSplash(): void
  quit(): void
  /** Installs the application's newest build and restarts with it; returns false when it is already running. */
  updateApplication(): Promise<boolean>
  /**
   * Opens an address outside the application, such as a web page or a telephone number. Ignores addresses that could
   * run scripts within the application.
   */
  openOutside(address: string): void
  /**
   * Saves a copy of a phone file under this name where other applications find it; returns false when the file is
   * missing.
   */
  exportFile(path: string, name: string): Promise<boolean>
  /** Keeps the screen from sleeping until this is called with false or the view closes. */
  keepScreenOn(isLit: boolean): void
  /** Parses a large JSON response without blocking the pages. */
  parseLargeResponse(content: Blob, options: LargeResponseOptions): Promise<LargeResponse>
  /** Keeps a response for other web views, in place of the one that was kept before. */
  cacheResponse(name: string, content: Blob): void
  cachedResponse(name: string): Blob | null
  /**
   * Runs the work when no other work of this name is running in any web view. If the view closes, its work counts as
   * ended.
   */
  runExclusively<T>(name: string, work: () => Promise<T>): Promise<T>
}
