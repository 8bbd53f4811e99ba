import { reactive } from 'vue'
import { shell } from '@shell'

/** What the user wants to do with the lines as they stand. */
export type Step = 'add' | 'save'

/** Why he can't, and which line he has to look at. */
export interface Mistake {
  index: number
  message: string
}

export interface LineEditorOptions<Line extends object> {
  /** As the opener handed them over. */
  lines: Line[]
  /** They are there to read; with `save` the user confirms them all the same. */
  readonly?: boolean
  blank: () => Line
  findMistake: (lines: readonly Line[], step: Step) => Mistake | undefined
  /** Hands all lines back to the opener, with those that have left the list, and closes the page. */
  save?: (lines: Line[], removed: Line[]) => void
}

export interface LineEditor<Line extends object> {
  readonly lines: Line[]
  readonly readonly: boolean
  readonly canSave: boolean
  remove(index: number): void
  /** Both answer the place of the line that the user has to turn to, where there is one. */
  add(): number
  save(): number | undefined
}

/** Lines that the opener hands over, and gets back as a whole when the user saves them; leaving answers nothing. */
export function useLineEditor<Line extends object>(options: LineEditorOptions<Line>): LineEditor<Line> {
  const { blank, findMistake, readonly = false } = options
  const lines = reactive(options.lines) as Line[]
  const known = new Set(lines)

  /** Does what the user wants unless a line is in its way, whose place it answers. */
  function attempt(step: Step, act: () => void): number | undefined {
    const mistake = findMistake(lines, step)
    if (mistake) shell.toast(mistake.message)
    else act()
    return mistake?.index
  }

  return {
    lines,
    readonly,
    canSave: Boolean(options.save),
    remove: (index) => {
      lines.splice(index, 1)
    },
    add: () =>
      attempt('add', () => {
        lines.push(blank())
        known.add(lines.at(-1)!)
      }) ?? lines.length - 1,
    save: () =>
      attempt('save', () =>
        options.save?.(
          lines,
          [...known].filter((line) => !lines.includes(line)),
        ),
      ),
  }
}
