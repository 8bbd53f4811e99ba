import type { ParameterSettingExt } from '../dictionaries'
import { evaluate, type FieldValue } from './formulas'

const FORMULA = 2
const MANUAL = 1

/** What is declared of each pile of a type. */
export interface FillInField extends ParameterSettingExt {
  /** 1: by hand. 2: by a formula. */
  fillingInMethod: number | string
  formulaInfo?: string | null
  value: string | number
}

export const isFormula = ({ fillingInMethod }: FillInField) => Number(fillingInMethod) === FORMULA
export const isManual = ({ fillingInMethod }: FillInField) => Number(fillingInMethod) === MANUAL

/** The entries of a pile type as fields, with what was recorded for them. */
export const fieldsOf = (
  entries: readonly ParameterSettingExt[],
  recorded: (id: string) => FieldValue,
): FillInField[] =>
  entries.map((entry) => ({
    ...entry,
    value: recorded(entry.ParameterExtID) ?? '',
    ...(entry.ParameterExtValue
      ? (JSON.parse(entry.ParameterExtValue) as Pick<FillInField, 'fillingInMethod'>)
      : { fillingInMethod: MANUAL }),
  }))

/** By their names, as formulas know them; of two with one name the later counts. */
const byName = (fields: readonly FillInField[]) => new Map(fields.map((field) => [field.ParameterExtName, field]))

/** Brings every formula up to date, in whatever order they stand. Those that need each other in a circle stay empty. */
export function reckon(fields: readonly FillInField[]): void {
  const named = byName(fields)
  const results = new Map<FillInField, string | number>()

  function valueOf(field: FillInField | undefined): FieldValue {
    if (!field || !isFormula(field)) return field?.value
    if (!results.has(field)) {
      results.set(field, '')
      results.set(
        field,
        evaluate(field.formulaInfo, (name) => valueOf(named.get(name))),
      )
    }
    return results.get(field)
  }
  for (const field of fields) valueOf(field)
  for (const [field, value] of results) field.value = value
}

/** The same for fields that nobody can change: formulas stand on what was recorded. */
export function reckonRecorded(fields: readonly FillInField[]): FillInField[] {
  const named = byName(fields)
  return fields.map((field) =>
    isFormula(field) ? { ...field, value: evaluate(field.formulaInfo, (name) => named.get(name)?.value) } : field,
  )
}

/** What was filled in for a pile: by the id of each field, its name and its value. */
export type PileValues = Record<string, { name: string; value: string | number }>

export const valuesOf = (fields: readonly FillInField[]): PileValues =>
  Object.fromEntries(
    fields.map(({ ParameterExtID, ParameterExtName: name, value }) => [ParameterExtID, { name, value }]),
  )

export const isEmpty = ({ value }: FillInField) => value === '' || value === null || value === undefined
