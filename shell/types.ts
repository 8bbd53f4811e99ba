/**
 * What the phone gives each of its web views. `src/` and `UILiber/` know the phone through this file and
 * `client.ts` alone, so that the shell of a real phone can take the place of this one.
 */

import type { Media } from './services/media/types'
import type { Speech } from './services/speech'
import type { Transfers } from './services/transfers'

export type Json = null | boolean | number | string | Json[] | { [name: string]: Json | undefined }

export type Animation = 'none' | 'pop-in' | 'pop-out' | 'fade-in' | 'fade-out'

/** `loaded`: the page's scripts have run. `rendered`: the page has painted its first content. */
export type ViewEvent = 'loaded' | 'rendered' | 'show' | 'hide' | 'close'

export interface ViewStyle {
  /** Distance from the top and bottom edge of the parent, in px. */
  top?: number
  bottom?: number
  /** A CSS colour; layers over a page are 'transparent'. */
  background?: string
}

export interface CreateOptions {
  id: string
  /** "_www/…" for a page of the package, or an outside address. */
  address: string
  style?: ViewStyle
  /** Named values that the new page reads from its own `shell.views.current().extras`. */
  extras?: Record<string, Json | undefined>
  /** A dialog, a waiting layer or a viewer: something that doesn't outlive the next navigation. */
  layer?: boolean
  /** It goes with the view that has opened it, whose work it covers. */
  bound?: boolean
}

export interface WebView {
  readonly id: string
  /** The page address that the view shows; a page that takes over an idle view changes it. */
  address: string
  readonly layer: boolean
  readonly extras: Readonly<Record<string, Json | undefined>>
  /** The view whose page opened this one; null when that one has closed. */
  opener: WebView | null
  readonly closed: boolean
  readonly visible: boolean
  /** The user has typed something here since the view took its present page; the page notes what else he has given it. */
  hasInput: boolean

  show(animation?: Animation): void
  hide(animation?: Animation): void
  /** Leaves the way it came, unless another animation is named. */
  close(animation?: Animation): void
  load(address: string): void
  append(child: WebView): void
  /** In the order in which they were appended. */
  children(): WebView[]
  /**
   * Calls what the view's page has exposed under this name. The arguments cross as data, never as script. A call to
   * a page that is still loading waits for its scripts; a name that the page doesn't expose is ignored.
   */
  call(name: string, ...args: (Json | undefined)[]): void
  /** The same, with the function's answer; undefined when the page exposes none, fails, or closes before it answers. */
  ask(name: string, ...args: (Json | undefined)[]): Promise<Json | undefined>
  /** Answers a function that ends the listening. A listener ends with the view that added it, too. */
  on(event: ViewEvent, listener: () => void): () => void

  /** Native sub-views, drawn over the page, in the order in which they were added. */
  nativeViews(): NativeView[]
  addNativeView(description: NativeViewDescription): NativeView
}

export interface Views {
  current(): WebView
  create(options: CreateOptions): WebView
  /** Every open view, the oldest first. */
  all(): WebView[]
  find(id: string): WebView | null
}

export interface NativeViewDescription {
  id: string
  /** CSS lengths or numbers of px. */
  box: {
    left?: string | number
    right?: string | number
    top: string | number
    width: string | number
    height: string | number
  }
  background?: string
  /** Read out by a screen reader in place of a glyph. */
  label?: string
  /** A tap closes the web view under it, also when the page that opened that one has gone. */
  closes?: boolean
  drawings?: NativeDrawing[]
  /**
   * Takes the place of the drawings once the page under it has led to another one, of which the phone knows nothing.
   * Where there are no drawings, the view appears only then.
   */
  elsewhere?: NativeDrawing[]
}

export type NativeDrawing = NativeText | NativeRectangle

export interface NativeText {
  kind: 'text'
  id?: string
  /** Characters of the icon font may stand among the text. */
  text: string
  /** Goes on behind the text. Where there is no room for all of it, its beginning is left out. */
  end?: string
  color?: string
  /** A CSS length; the system's own size when absent. */
  size?: string
  family?: string
  align?: 'left' | 'center' | 'right'
  box?: Box
}

export interface NativeRectangle {
  kind: 'rectangle'
  id?: string
  color: string
  radius?: string
  box?: Box
}

/** CSS lengths within the native view; the whole view when absent. */
export interface Box {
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

/** Values are JSON text; a missing key reads as null. Reading and writing take effect at once, in every web view. */
export interface KeyValueStore {
  get(key: string): string | null
  set(key: string, value: string): void
  /** All of them are kept, or none; settles once they outlive the process. */
  setAll(values: Record<string, string | null>): Promise<void>
  remove(key: string): void
  clear(): void
  keys(): string[]
}

export type SqlValue = null | number | string | Uint8Array

export interface Statement {
  sql: string
  values?: readonly SqlValue[]
  /** In place of `values`: runs the statement once for each of them. A refused one is reported, the others go on. */
  repeated?: readonly (readonly SqlValue[])[]
}

export interface Refusal {
  message: string
  code: number
}

export interface StatementResult {
  /** Whole numbers that a JavaScript number can't hold come as text. */
  rows: Record<string, SqlValue>[]
  changes: number
  /** Set only when the statements were run with `each`. */
  error?: Refusal
  /** Of a repeated statement, by the position of their values. */
  refused?: Map<number, Refusal>
}

export interface RunOptions {
  /** A refused statement is reported in its place, and the others go on. */
  each?: boolean
}

export interface Transaction {
  /** Statements given on one transaction run in the order given. */
  run(statements: readonly Statement[], options?: RunOptions): Promise<StatementResult[]>
  /** Undoes everything; what is run afterwards fails. */
  rollback(): Promise<void>
  /** Settles when the transaction, which ends by itself once nothing more follows, is committed. */
  readonly committed: Promise<void>
}

export interface Database {
  /** Runs the statements in one transaction of their own, which is sent as one message. */
  run(statements: readonly Statement[], options?: RunOptions): Promise<StatementResult[]>
  /** Takes the database with its first statement and ends by itself when no further statement follows. */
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
  /** Identifies this installation. */
  imei: string
  /** The version of the application's package, e.g. "3.3". */
  version: string
}

export interface PushNotification {
  title: string
  content: string
  /** A tap on the notification raises "pushtap" with it. */
  payload: string
}

export interface Push {
  /** Null while the push service has not named one. */
  clientId(): string | null
  notify(notification: PushNotification): void
  clearNotifications(): void
  /** The number on the application's icon; 0 shows none. */
  setBadge(count: number): void
}

/** Files of the phone, by their relative paths: "_doc/…", "_downloads/…". */
export interface Files {
  exists(path: string): Promise<boolean>
  read(path: string): Promise<Blob | null>
  write(path: string, content: Blob): Promise<void>
  list(folder: string): Promise<string[]>
  /** Removes a file, or a folder with everything in it but what lies under the kept paths. */
  remove(path: string, keep?: string[]): Promise<void>
}

/** How long the browser keeps what the phone has stored. */
export interface Keeping {
  /** It may clear everything one day, unsent work, too. */
  mayClear(): boolean
  /** Somebody is signed in, and so many of his records are on this phone alone: after a clearing, the next start says so. */
  note(unsent: number): void
}

/** What an installation sets without a new build: the file settings.json beside the phone's page. */
export interface Settings {
  /** The server's address, without a trailing slash. */
  server: string
  /** The online viewer of office documents; null where there is none. */
  officeViewer: string | null
  /** Addresses of actions that the application names but that each installation decides, by their key. */
  endpoints: Record<string, string>
  /** Off: files go to the server's own file actions instead of the object storage. */
  objectStorage?: boolean
  /** The ground of the projects' map: "https://…/{z}/{x}/{y}.png" and whom it thanks. Without it the ground is plain. */
  mapTiles?: { address: string; attribution: string } | null
  /** The outside service that takes pictures with the sites' cameras: its address, or a path of the server. */
  videoService?: string
  /** Further entries of the workbench's menu; each appears once its page exists. */
  menu?: MenuSetting[]
}

export interface MenuSetting {
  /** The title of its group. One that the menu has gets the entry at its end. */
  group: string
  route: string
  /** `{ "user": "TopOrgID" }` stands for that value of the signed-in user, or of his organisation. */
  query?: Record<string, string | number | boolean | { user: string }>
  /** The authority code that allows it. */
  right: string
  /** The page's title when absent. */
  name?: string
  icon?: string
}

export type { Media, PictureVersion, Stamp, StoredPicture, TakenPicture } from './services/media/types'
export type { Speech } from './services/speech'
export type { AmountListener, DownloadLimits, FormField, SendTask, Transfers } from './services/transfers'

/** `push`: a message has reached the running application. `pushtap`: the user has tapped a message's notification. */
export type PhoneEvent = 'backbutton' | 'netchange' | 'push' | 'pushtap'

export interface LongAnswerOptions {
  /** Holds a list, or a record that names several. */
  field: string
  /** The text column in whose order the rows come. */
  sortedBy?: string
}

/** A parsed answer whose lists are long. */
export interface LongAnswer {
  /** Its lists are empty. */
  answer: unknown
  /** How many slices each list has. */
  slices: Record<string, number>
  rows(list: string, slice: number): Promise<object[]>
}

export interface Shell {
  views: Views
  /** Survives restarts. */
  storage: KeyValueStore
  /** Shared by the web views of one run; the launcher empties it. */
  session: KeyValueStore
  database: Database
  files: Files
  keeping: Keeping
  media: Media
  transfers: Transfers
  network: Network
  device: Device
  push: Push
  speech: Speech
  settings: Settings
  /** The back key reaches the view in front, the others reach all. Pushes bring their payload, the others nothing. */
  on(event: PhoneEvent, listener: (payload: string) => void): void
  /** Lets other web views call this function of the page. */
  expose(name: string, handler: (...args: never[]) => unknown): void
  /** Tells the phone that the page has painted its content. */
  rendered(): void
  toast(text: string): void
  closeSplash(): void
  quit(): void
  /** Brings the application's newest build and starts anew with it; false when this is the newest. */
  renew(): Promise<boolean>
  /** Opens a file or an address with the system. */
  openOutside(address: string): void
  /** Gives a file of the phone to the system, under this name, to be kept or opened there; false when it can't. */
  handOver(path: string, name: string): Promise<boolean>
  /** Keeps the screen lit, or lets it sleep again; a view that closes lets it sleep, too. */
  keepScreenOn(isLit: boolean): void
  /** Reads JSON that would hold up the pages. */
  readLong(content: Blob, options: LongAnswerOptions): Promise<LongAnswer>
  /** Keeps a long answer under a name for other web views, in place of the one before. */
  keepAnswer(name: string, content: Blob): void
  keptAnswer(name: string): Blob | null
  /** Runs the work while no other web view runs work of the same name; a view that closes lets go. */
  exclusive<T>(name: string, work: () => Promise<T>): Promise<T>
}
