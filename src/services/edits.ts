/** The last change of a record: the name of the user, and the time. Some servers send neither. */
export interface Edited {
  UpdateName?: string | null
  UpdateTime?: string | null
}

export const lastEditor = ({ UpdateName, UpdateTime }: Edited) => ({ name: UpdateName, time: UpdateTime })
