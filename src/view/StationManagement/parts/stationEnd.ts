import { logFailure } from '@/app/failureLog'
import { newSaveTime } from '@/components/form'
import { askWhileWaiting } from '@/components/waiting'
import { NativeUI } from '@/native/ui'
import { otherEnd } from '@/services/stationManagement/ends'
import { attachedFiles } from '@/services/stationManagement/files'
import { type AnsweredStation, SupervisorLogGet } from '@/services/stationManagement/lists'
import { STATION_STATUS, type SupervisorLog } from '@/services/stationManagement/records'
import { SupervisorLogCreate } from '@/services/stationManagement/upload'
import { timeText } from '@/utils'

const MINE = 1

/** The record as it is now, with the end that the user has entered. */
const sendEnd = ({ SupervisorLog: now, ConstructionList, CheckDataList }: AnsweredStation, { CompleteTime, Remark }: SupervisorLog) =>
  SupervisorLogCreate({
    SupervisorLog: { ...now, CompleteTime, Remark }, CheckDataList, CheckProblemList: [], missionStatus: 0, saveLocalTime: newSaveTime(),
    ConstructionList: ConstructionList.map((entry) => ({ ...entry, ImgList: attachedFiles(entry) })),
  })

/** Two people may have completed a watch: the second one chooses whose time and words count. Tells what didn't go as he sent it. */
export async function settleEnd(log: SupervisorLog): Promise<string> {
  const ending = await otherEnd(log)
  if (!ending || !log.IsCompleted) return ending
  try {
    const found = await SupervisorLogGet(log.SupervisorLogID!)
    const { Status, EndName, CompleteTime } = found.SupervisorLog
    if (Number(Status) !== STATION_STATUS.COMPLETED) return ending
    const question = `${EndName || '其他人'}已将完成时间填为${timeText(CompleteTime, 'MM-dd hh:mm')}，请选择以谁的完成时间和说明为准`
    if (await askWhileWaiting(() => NativeUI.showDialog('提示', question, ['保留对方的', '以我的为准'])) !== MINE) return ''
    await sendEnd(found, log)
    return ''
  } catch (error) {
    logFailure(error)
    return ending
  }
}
