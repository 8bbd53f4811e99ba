/** The event by which the page of one photo tells the album what became of it. */
export const PHOTO_CHANGE_CALL_KEY = '_p_i_p_c_c_k_'

/** Under this key the album hands its choice to the page of one photo. */
export const SELECTED_DATA_SESSION_KEY = '_p_i_s_d_s_k_'

/** Photos are named by their `CreateTime`. */
export type PhotoChange =
  | { deleteItem: number }
  | { updateItem: { CreateTime: number; foreground: string; thumb: string } }
  | { selectedData: number[] }
