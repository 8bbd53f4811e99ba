import { shell, type Statement } from '@shell'
import { EventUtil } from '@/app/events'
import { NativeUtil } from '@/native'
import { draftKinds } from '@/services/drafts'
import { Utils } from '@/utils'
import { takeTurn } from './turn'

const tables = [
  ...Object.values(draftKinds).map(({ table }) => table),
  'T_IMAGE_MAP', 'T_IMAGE_MISSING', 't_projects', 't_projects_Synchronize', 't_check_item', 't_problem',
  't_process_acceptance', 't_acceptance_point', 't_parameter', 't_profession', 't_segment', 't_unit', 't_building',
  't_building_unit', 't_floor', 't_room', 't_personnel_company', 't_contractors', 't_participants', 't_process_status',
  't_process_ProcessAcceptanceModel', 't_process_ProcessAcceptancePointModel',
  't_process_ProcessAcceptancePointImgList', 't_process_ProcessAcceptanceAaccountList',
  't_process_ProcessAcceptanceSiteList', 't_process_ProcessAcceptanceSiteLog', 't_check_problem', 't_problem_tracking',
  't_check_batch', 't_inspection_item', 't_inspection_batch', 't_inspection_record', 't_plan_pic', 't_report_point',
  't_measureList_measureModel', 't_measureList_MeasureDetailList', 't_measureItem', 't_messages', 't_customer_problem',
  't_customer_tracking', 't_local_tracking', 't_local_inspection', 't_local_customer_tracking', 't_check_dsproblem',
  't_dsproblem_tracking', 't_local_dstracking', 't_design_inspection_batch', 't_design_inspection_parameter',
  't_design_inspection_checkItemList', 't_department_account', 't_inspection_class', 't_local_material_confirm',
  't_house_check_item', 't_house_problem', 't_house_room_part', 't_house_room_relation', 't_contractors_building',
  't_contractors_homecheckitem', 't_house_check_batch', 't_house_batch_building', 't_local_house_check',
  't_house_check_problem', 't_house_check_tracking', 't_local_house_tracking', 't_local_house_acceptConfirm',
  't_house_parameter', 't_design_inspection_position', 't_supervisor_type', 't_supervisorType_checkItem',
  't_supervisorType_target', 't_supervisor_log', 't_supervisor_construction', 't_supervisor_checkData',
  't_local_station', 't_local_information_collection', 't_local_refused_tracking',
]

/** Points measured on drawings: they stay when a user clears the cache, and go when another user signs in. */
const measuringTables = [
  't_local_points_detail', 't_measureList_pointsDetail', 't_measure_point', 't_measureItem_childItem',
]

const ALBUM = { table: 't_photos', folder: '_doc/photos' }

const LAST_DOWNLOADS = '_last_get_time'

const storageKeys = [
  LAST_DOWNLOADS, 'NowProject', 'LATELY_SELECT_LIST', 'LATELY_PROBLEM_DATA', 'LAST_DRAWING', 'PILE_ADD_CACHE',
  'AcceptanceAccountStr', 'AcceptanceStr', 'CcAccountStr', 'LATELY_DS_PROBLEM_DATA', 'cacheAnswer',
]

async function clearRecords(dropped: string[]) {
  // The times go first: without them the next download is complete, wherever the phone stops in between. Tables
  // that went before their times would stay empty.
  await shell.storage.setAll({ [LAST_DOWNLOADS]: null })
  await shell.database.run(dropped.map((table) => ({ sql: `DROP TABLE IF EXISTS ${table}` })))
  await shell.storage.setAll(Object.fromEntries(storageKeys.map((key) => [key, null])))
}

/**
 * Removes the business data that the phone keeps, so that the next synchronisation downloads it anew. With `photos`
 * nothing of the user's work remains. The promise never fails: the callback hears how it went.
 */
export async function clearAllCache(callback?: (outcome: { status: 0 | 100 }) => void, photos = false): Promise<void> {
  try {
    await takeTurn(async () => {
      await clearRecords(photos ? [...tables, ...measuringTables, ALBUM.table] : tables)
      await shell.files.remove('_downloads')
      await shell.files.remove('_doc', photos ? [] : [ALBUM.folder])
    })
  } catch (error) {
    Utils.showErrorTips(error, 'clearAllCache')
    callback?.({ status: 100 })
    return
  }
  callback?.({ status: 0 })
  NativeUtil.triggerIn('index', EventUtil.ENUMS.CHECK_UPLOADED)
}

const count = (rows: string): Statement => ({ sql: `SELECT COUNT(*) AS count FROM ${rows}` })

/**
 * How many records, drafts and queued ones, exist on this phone alone; without `photos` only those that a clearing
 * without them removes.
 */
export async function unsentWork(photos = true): Promise<number> {
  const results = await shell.database.run([
    ...tables.filter((table) => table.startsWith('t_local_')).map(count),
    // Points that already belong to a queued measurement are counted with it.
    ...(photos ? [count('t_local_points_detail WHERE missionStatus = 0')] : []),
  ], { each: true })
  return results.reduce((sum, { rows, error }) => {
    // Nobody may be told that nothing waits when that isn't known.
    if (error && !error.message.includes('no such table')) throw new Error(error.message)
    return sum + Number(rows[0]?.count ?? 0)
  }, 0)
}
