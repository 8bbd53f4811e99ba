import { reactive } from 'vue'
import { shell } from '@shell'

/** Actions that are refused while a line has a mistake. */
export type LineAction = 'add' | 'save'

/** Why the action isn't possible, and the index of the wrong line. */
export interface LineMistake {
  index: number
  message: string
}

export interface LineEditorOptions<Line extends object> {
  /** The lines that the opener has passed on. */
  lines: Line[]
  /** The lines can't be changed. With `save` the user can still confirm them. */
  readonly?: boolean
  newLine: () => Line
  findMistake: (lines: readonly Line[], step: LineAction) => LineMistake | undefined
  /** Returns the lines and the removed ones to the opener, and closes the page. */
  save?: (lines: Line[], removed: Line[]) => void
}

export interface LineEditor<Line extends object> {
  readonly lines: Line[]
  readonly readonly: boolean
  readonly canSave: boolean
  remove(index: number): void
  /** Returns the index of the new line, or of a wrong line that the user must correct first. */
  add(): number
  /** Returns the index of a wrong line that the user must correct first; undefined if the lines were saved. */
  save(): number | undefined
}

/** Edits lines that the opener has passed on. The opener gets them back only when the user saves them. */
export function useLineEditor<Line extends object>(options: LineEditorOptions<Line>): LineEditor<Line> {
  const { newLine, findMistake, readonly = false } = options
  const lines = reactive(options.lines) as Line[]
  const linesEverShown = new Set(lines)

  /** Runs `act` if the lines have no mistake. Otherwise shows the mistake and returns the index of the wrong line. */
  function attempt(step: LineAction, act: () => void): number | undefined {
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
        lines.push(newLine())
        linesEverShown.add(lines.at(-1)!)
      }) ?? lines.length - 1,
    save: () =>
      attempt('save', () =>
        options.save?.(
          lines,
          [...linesEverShown].filter((line) => !lines.includes(line)),
        ),
      ),
  }
}
