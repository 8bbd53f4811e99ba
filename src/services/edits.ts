/** Who has changed a record last, and when, where the server says so. */
export interface Edited {
  UpdateName?: string | null
  UpdateTime?: string | null
}

export const lastEditor = ({ UpdateName, UpdateTime }: Edited) => ({ name: UpdateName, time: UpdateTime })
