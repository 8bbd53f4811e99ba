import { updateTableColumns } from './columns'
import { openDatabase } from './connection'
import { deleteRowsIfStored } from './neverStored'
import { sql } from './sql'
import { databaseWhereAnalyze } from './statements'
import { saveRecordReplacingOthers, saveRecords, tableHandle } from './upsert'
import { databaseDataToJSData, DBRowsToArray, jSDataToDatabaseData } from './values'

/** Stores records as rows of tables, whose columns are added as the records need them. */
export const DBUtils = {
  openDatabase,
  sql: { ...sql, updateTableColumns },
  tableHandle,
  saveRecords,
  saveInPlaceOf: saveRecordReplacingOthers,
  deleteStored: deleteRowsIfStored,
  DBRowsToArray,
  jSDataToDatabaseData,
  databaseDataToJSData,
  databaseWhereAnalyze,
}
