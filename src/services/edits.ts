/** The last change of a record: the name of the user, and the time. Some servers send neither. */
export interface LastEditFields {
  UpdateName?: string | null
  UpdateTime?: string | null
}

export const lastEditorAndTime = ({ UpdateName, UpdateTime }: LastEditFields) => ({
  name: UpdateName,
  time: UpdateTime,
})
