import { shell } from '@shell'
import { REQUEST_URL } from '@/config/requestUrl'
import { Utils } from '@/utils'

interface Release {
  lastVersionStr: string
  /** Where the update is fetched, relative to the server unless it begins with "http". */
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
  // Older phones have no such signal, and give up in their own time.
  const answer = await fetch(address, { signal: AbortSignal.timeout?.(ANSWER_WITHIN) }).catch(() => null)
  if (answer?.status !== 200) throw new Error('无法获取最新版本信息')
  return (await answer.json().catch(() => {
    throw new Error('无法解析版本信息')
  })) as VersionFile
}

/** `status` is -1 when the server offers a newer version than this one. */
export async function checkApplicationVersion() {
  const data = await fetchVersionFile()
  const release = data?.[shell.device.os.name.toUpperCase() as 'ANDROID' | 'IOS']
  if (!release?.lastVersionStr) throw new Error('没有适用于本机系统的版本信息')
  return { data, status: Utils.versionContrast(shell.device.version, release.lastVersionStr) }
}
