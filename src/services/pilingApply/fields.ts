import type { ParameterSettingExt } from '../dictionaries'
import { evaluateFormula, type FormulaFieldValue } from './formulas'

const FORMULA = 2
const MANUAL = 1

/** A field that is filled in for each pile of a type. */
export interface FillInField extends ParameterSettingExt {
  /** 1: filled in by hand. 2: calculated by `formulaInfo`. */
  fillingInMethod: number | string
  formulaInfo?: string | null
  value: string | number
}

export const isFormulaField = ({ fillingInMethod }: FillInField) => Number(fillingInMethod) === FORMULA
export const isManualField = ({ fillingInMethod }: FillInField) => Number(fillingInMethod) === MANUAL

/** Converts the entries of a pile type into fields. `recorded` returns the stored value of a field. */
export const createFillInFields = (
  entries: readonly ParameterSettingExt[],
  recorded: (id: string) => FormulaFieldValue,
): FillInField[] =>
  entries.map((entry) => ({
    ...entry,
    value: recorded(entry.ParameterExtID) ?? '',
    ...(entry.ParameterExtValue
      ? (JSON.parse(entry.ParameterExtValue) as Pick<FillInField, 'fillingInMethod'>)
      : { fillingInMethod: MANUAL }),
  }))

/** Fields by name, as formulas refer to them. If two fields have the same name, the later one counts. */
const byName = (fields: readonly FillInField[]) => new Map(fields.map((field) => [field.ParameterExtName, field]))

/** Recalculates all formula fields, whatever their order. Formulas that depend on each other in a circle stay empty. */
export function recalculateFormulaFields(fields: readonly FillInField[]): void {
  const named = byName(fields)
  const results = new Map<FillInField, string | number>()

  function valueOf(field: FillInField | undefined): FormulaFieldValue {
    if (!field || !isFormulaField(field)) return field?.value
    if (!results.has(field)) {
      results.set(field, '')
      results.set(
        field,
        evaluateFormula(field.formulaInfo, (name) => valueOf(named.get(name))),
      )
    }
    return results.get(field)
  }
  for (const field of fields) valueOf(field)
  for (const [field, value] of results) field.value = value
}

/**
 * Calculates the formula fields of a stored pile. Formulas use the stored values of other fields, also of formula
 * fields.
 */
export function withFormulaResultsFromStoredValues(fields: readonly FillInField[]): FillInField[] {
  const named = byName(fields)
  return fields.map((field) =>
    isFormulaField(field)
      ? { ...field, value: evaluateFormula(field.formulaInfo, (name) => named.get(name)?.value) }
      : field,
  )
}

/** The values that were filled in for a pile, by the id of the field. */
export type FilledInValues = Record<string, { name: string; value: string | number }>

export const filledInValuesOf = (fields: readonly FillInField[]): FilledInValues =>
  Object.fromEntries(
    fields.map(({ ParameterExtID, ParameterExtName: name, value }) => [ParameterExtID, { name, value }]),
  )

export const isFillInFieldEmpty = ({ value }: FillInField) => value === '' || value === null || value === undefined
