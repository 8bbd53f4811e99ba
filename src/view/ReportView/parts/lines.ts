import type { ParentNode } from '@/services/reportViews'
import type { FigureLine } from './choice'

/** Throws if the response is no list: an empty list would tell the user that there are no data. */
export function assertResponseIsList<Row>(answer: Row[] | null): Row[] {
  if (!Array.isArray(answer)) throw new Error('The server answered no list')
  return answer
}

type Values<Row> = (row: Row) => FigureLine<Row>['values']

export const createFigureLines = <Row>(
  rows: readonly Row[],
  titleOf: (row: Row) => string,
  valuesOf: Values<Row>,
): FigureLine<Row>[] => rows.map((row) => ({ title: titleOf(row), values: valuesOf(row), row }))

export const createFigureTree = <Row>(roots: readonly ParentNode<Row>[], valuesOf: Values<Row>): FigureLine<Row>[] =>
  roots.map(({ title, obj, children }) => ({
    title,
    values: valuesOf(obj),
    row: obj,
    parts: children.map((part) => ({ title: part.title, values: valuesOf(part.obj), row: part.obj })),
  }))

/** Sorts the lines by their last value, the rate, with the highest first. */
export const sortFigureLinesByRate = <Row>(lines: FigureLine<Row>[]): FigureLine<Row>[] => {
  const rate = ({ values }: FigureLine<Row>) => Number.parseFloat(String(values.at(-1)))
  return lines.sort((one, other) => rate(other) - rate(one))
}
