import { logFailure } from '@/app/failureLog'
import { newSaveTime } from '@/components/form'
import { NativeUI } from '@/native/ui'
import { askWhileWaiting } from '@/native/waiting'
import { otherEnd } from '@/services/stationManagement/ends'
import { attachedFiles } from '@/services/stationManagement/files'
import type { AnsweredStation } from '@/services/stationManagement/lists'
import { type LocalStation, STATION_STATUS, type SupervisorLog } from '@/services/stationManagement/records'
import { clearSent, saveStation } from '@/services/stationManagement/store'
import { SupervisorLogCreate } from '@/services/stationManagement/upload'
import { timeText } from '@/utils'

const [HIS, MINE] = [0, 1]

/** The record as it is now, with the end that the user has entered. */
const sendEnd = (
  { SupervisorLog: now, ConstructionList, CheckDataList }: AnsweredStation,
  { CompleteTime, Remark }: SupervisorLog,
) =>
  SupervisorLogCreate({
    SupervisorLog: { ...now, CompleteTime, Remark },
    CheckDataList,
    CheckProblemList: [],
    missionStatus: 0,
    saveLocalTime: newSaveTime(),
    ConstructionList: ConstructionList.map((entry) => ({ ...entry, ImgList: attachedFiles(entry) })),
  })

/** Two people may have completed a watch: the second one chooses whose time and words count. Tells what didn't go as he sent it. */
export async function settleEnd(station: LocalStation): Promise<string> {
  const { SupervisorLog: log } = station
  const ending = await otherEnd(log)
  if (!ending || !log.IsCompleted || Number(ending.found.SupervisorLog.Status) !== STATION_STATUS.COMPLETED) {
    await clearSent(station)
    return ending?.text ?? ''
  }
  // Until he has chosen, what he says of the end stands on this phone alone.
  await saveStation(station)
  try {
    const { EndName, CompleteTime } = ending.found.SupervisorLog
    const question = `${EndName || '其他人'}已将完成时间填为${timeText(CompleteTime, 'MM-dd hh:mm')}，请选择以谁的完成时间和说明为准`
    const answer = await askWhileWaiting(() => NativeUI.showDialog('提示', question, ['保留对方的', '以我的为准']))
    if (answer !== HIS && answer !== MINE) return `${ending.text}，已存为草稿`
    if (answer === MINE) await sendEnd(ending.found, log)
    // While he was thinking, the other one may have gone on.
    const newest = answer === MINE && (await otherEnd(log))
    if (newest) return `${newest.text}，已存为草稿`
    await clearSent(station)
    return ''
  } catch (error) {
    logFailure(error)
    return `${ending.text}，已存为草稿`
  }
}
