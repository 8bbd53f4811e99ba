import { isRealId } from '@/utils/noId'
import { createWholeNumberFormat } from '@/utils/wholeNumbers'
import {
  ANSWER_COLUMN_TYPE,
  type FillColumn,
  type FillModel,
  type FillRow,
  type SavedFillColumn,
  type SavedFillRow,
  type TemplateColumn,
  type Unit,
} from './records'

const IDS = ['RegionOrgID', 'ParentProjectID', 'ProjectID', 'BuildingGroupID', 'ContractRangeID'] as const

export const collectionUnitKey = (unit: Unit): string => IDS.map((id) => unit[id] ?? '').join()

/** The levels that a unit has, from the region down. */
export function levelsOfCollectionUnit(unit: Unit): { label: string; name: string }[] {
  const levels = [
    { label: '主项目', id: unit.ParentProjectID, name: unit.ParentProjectName },
    { label: '分期项目', id: unit.ProjectID, name: unit.ProjectName },
    { label: '组团', id: unit.BuildingGroupID, name: unit.BuildingGroupName },
    { label: '标段', id: unit.ContractRangeID, name: unit.ContractRangeName },
  ]
  return [{ label: '区域', name: unit.RegionOrgName }, ...levels.filter(({ id }) => isRealId(id))]
}

/** Joins the names of a unit's levels: "华东区域 -锦江新城 -锦城里 -一标段". A contract section replaces the building group. */
export function collectionUnitHeading(unit: Unit): string {
  const hasSection = isRealId(unit.ContractRangeID)
  const levels = levelsOfCollectionUnit(unit).filter(({ label }) => label !== (hasSection ? '组团' : '标段'))
  return levels.map(({ name }) => name).join(' -')
}

/** The file of a saved answer. Drafts hold it in `photoList`; the server holds only its address, in `ColumnValue`. */
function fileOf({ ColumnValue, photoList }: SavedFillColumn) {
  if (photoList?.length) return photoList
  return ColumnValue ? [{ FileUrl: String(ColumnValue) }] : []
}

function withAnswer(column: FillColumn, saved: SavedFillColumn | undefined): FillColumn {
  if (!saved) return column
  const { ColumnValue, ID } = saved
  const photoList = column.ColumnProperties === ANSWER_COLUMN_TYPE.FILE ? fileOf(saved) : []
  return { ...column, ColumnValue, ...(ID && { ID }), photoList }
}

function modelOf(unit: Unit, InfoGetTaskID: string, saved?: FillModel): FillModel {
  if (saved && !saved.IsDeleted) return saved
  const { InfoGetFillID } = saved ?? {}
  return {
    ...unit,
    InfoGetTaskID,
    IsFill: 1,
    IsDeleted: saved ? 1 : 0,
    Explanation: '',
    ...(InfoGetFillID && { InfoGetFillID }),
  }
}

/**
 * Creates one row for each unit, with its saved answers. If `saved` has several rows for a unit, the first one counts.
 */
export function createCollectionFormRows(
  InfoGetTaskID: string,
  units: readonly Unit[],
  columns: readonly TemplateColumn[],
  saved: readonly SavedFillRow[],
): FillRow[] {
  const blank = columns.map((column, ObjIndex): FillColumn => {
    const { IGTDSID, ColumnName, CreateTime, CreaterID, ColumnProperties, IsMustFill, OptionSettings, FillTips } =
      column
    return {
      ColumnValue: null,
      photoList: [],
      IGTDSID,
      ColumnName,
      CreateTime,
      CreaterID,
      ColumnProperties,
      IsMustFill,
      OptionSettings,
      FillTips,
      ObjIndex,
      InfoGetTaskID,
    }
  })
  const savedByUnit = new Map([...saved].reverse().map((row) => [collectionUnitKey(row.InfoGetFillModel), row]))
  return units.map((unit) => {
    const row = savedByUnit.get(collectionUnitKey(unit))
    const InfoGetFillModel = modelOf(unit, InfoGetTaskID, row?.InfoGetFillModel)
    const isAnswered = row && InfoGetFillModel.IsFill && !InfoGetFillModel.IsDeleted
    const answers = new Map(isAnswered ? row.InfoGetFillDetailsList?.map((each) => [each.IGTDSID, each]) : [])
    return {
      InfoGetFillModel: { ...InfoGetFillModel },
      InfoGetFillDetailsList: blank.map((column) => ({ ...withAnswer(column, answers.get(column.IGTDSID)) })),
    }
  })
}

/** True for a required column without an answer. */
export const isRequiredValueMissing = ({ IsMustFill, ColumnProperties, ColumnValue, photoList }: FillColumn): boolean =>
  IsMustFill && (ColumnProperties === ANSWER_COLUMN_TYPE.FILE ? !photoList.length : (ColumnValue ?? '') === '')

function mistakeOf({ InfoGetFillModel, InfoGetFillDetailsList }: FillRow): string | undefined {
  const { IsFill, IsDeleted, Explanation } = InfoGetFillModel
  if (!IsFill && !Explanation) return '请填写情况说明'
  return !IsDeleted && IsFill && InfoGetFillDetailsList.some(isRequiredValueMissing) ? '必填项请填写完整' : undefined
}

/** A unit for which the user isn't responsible is sent only if the server already has answers for it. */
const isSent = ({ InfoGetFillModel: { IsDeleted, InfoGetFillID } }: FillRow) => !IsDeleted || Boolean(InfoGetFillID)

/** The first row that can't be submitted, and the message for the user. */
export function findIncompleteCollectionRow(rows: readonly FillRow[]): { row: FillRow; text: string } | undefined {
  for (const row of rows.filter(isSent)) {
    const text = mistakeOf(row)
    if (text) return { row, text }
  }
  return undefined
}

/** Copies the rows, and sets the value of each file column to the address of its file. */
export const withAnswerFileAddresses = (rows: readonly FillRow[]): FillRow[] =>
  rows.map((row) => ({
    ...row,
    InfoGetFillDetailsList: row.InfoGetFillDetailsList.map((column) =>
      column.ColumnProperties === ANSWER_COLUMN_TYPE.FILE
        ? { ...column, ColumnValue: column.photoList[0]?.FileUrl ?? '' }
        : column,
    ),
  }))

/**
 * Removes what the user had entered before he chose otherwise, and the form hides: the answers for a unit that can't be
 * filled in, or the explanation for one that is.
 */
function withoutHiddenInput({ InfoGetFillModel, InfoGetFillDetailsList }: FillRow): FillRow {
  if (InfoGetFillModel.IsFill)
    return { InfoGetFillModel: { ...InfoGetFillModel, Explanation: '' }, InfoGetFillDetailsList }
  return {
    InfoGetFillModel,
    InfoGetFillDetailsList: InfoGetFillDetailsList.map((column) => ({ ...column, ColumnValue: null, photoList: [] })),
  }
}

/**
 * The rows that are sent to the server, numbered by `ObjIndex`. Returns all rows if the user isn't responsible for any
 * unit: the server refuses an empty list.
 */
export function collectionRowsToSubmit(rows: readonly FillRow[]): FillRow[] {
  const rowsToSend = rows.some(isSent) ? rows.filter(isSent) : rows
  return withAnswerFileAddresses(rowsToSend.map(withoutHiddenInput)).map((row, ObjIndex) => ({
    ...row,
    InfoGetFillModel: { ...row.InfoGetFillModel, ObjIndex },
  }))
}

interface TypedNumber {
  /** Returns the text that the field shows after a keystroke. */
  show(typed: string): string
  /** Converts the shown text into the value of the column. */
  read(shown: string): number | string | null
  /** Must be called when the user leaves the field. */
  end?(): void
}

export type NumberColumnType = (typeof ANSWER_COLUMN_TYPE)['PERCENT' | 'INTEGER' | 'DECIMAL']

/** Creates the format of a number field. Each field needs its own, since a format may remember what was typed. */
export const numberFormatCreators: Record<NumberColumnType, () => TypedNumber> = {
  [ANSWER_COLUMN_TYPE.PERCENT]: () => ({
    show(typed) {
      const number = Number(typed) || 0
      if (number <= 0 && !/^0?\.?0*$/.test(typed)) return '0'
      return number > 100 ? '100' : typed.replace(/^0+(?=\d)/, '')
    },
    read: (shown) => (/\d/.test(shown) ? Number(shown) : null),
  }),
  [ANSWER_COLUMN_TYPE.INTEGER]() {
    const { format: show, end } = createWholeNumberFormat({ signed: true })
    return {
      show,
      end,
      read(shown) {
        if (!/\d/.test(shown)) return null
        // Long numbers, such as those of identity cards, stay texts: a JavaScript number would change their last
        // digits.
        return Number.isSafeInteger(Number(shown)) ? Number(shown) : shown
      },
    }
  },
  [ANSWER_COLUMN_TYPE.DECIMAL]: () => ({ show: (typed) => typed, read: (shown) => shown }),
}

export interface ColumnOption {
  name: string
  /** Index among the options of the column; -1 for a chosen text that is no longer an option. */
  id: number
}

const parts = (text: string | number | null) => (text ? String(text).split(',') : [])

export const optionsOfColumn = ({ OptionSettings }: Pick<FillColumn, 'OptionSettings'>): ColumnOption[] =>
  parts(OptionSettings).map((name, id) => ({ name, id }))

export function chosenColumnOptions(column: FillColumn): ColumnOption[] {
  const names = parts(column.OptionSettings)
  return parts(column.ColumnValue).map((name) => ({ name, id: names.indexOf(name) }))
}

/** Adds an option to the chosen ones, or removes it if it is one of them. */
export const toggleColumnOption = (chosen: readonly ColumnOption[], option: ColumnOption): ColumnOption[] =>
  chosen.some(({ id }) => id === option.id) ? chosen.filter(({ id }) => id !== option.id) : [...chosen, option]
