import { shell } from '@shell'
import { REQUEST_URL } from '@/config/requestUrl'
import { Utils } from '@/utils'

interface Release {
  lastVersionStr: string
  /** Address of the update; relative to the server unless it begins with "http". */
  pagePath: string
}

export interface VersionFile {
  description?: string
  ANDROID?: Release
  IOS?: Release
}

const ANSWER_WITHIN = 120_000

async function fetchVersionFile(): Promise<VersionFile> {
  const address = `${REQUEST_URL.appDownloadConfig}?date=${Date.now()}`
  // Older phones lack `AbortSignal.timeout`: their browser decides when to give up.
  const answer = await fetch(address, { signal: AbortSignal.timeout?.(ANSWER_WITHIN) }).catch(() => null)
  if (answer?.status !== 200) throw new Error('无法获取最新版本信息')
  return (await answer.json().catch(() => {
    throw new Error('无法解析版本信息')
  })) as VersionFile
}

/** Fetches the newest release; `status` is -1 when it is newer than this application. */
export async function checkApplicationVersion() {
  const data = await fetchVersionFile()
  const release = data?.[shell.device.os.name.toUpperCase() as 'ANDROID' | 'IOS']
  if (!release?.lastVersionStr) throw new Error('没有适用于本机系统的版本信息')
  return { data, status: Utils.versionContrast(shell.device.version, release.lastVersionStr) }
}
