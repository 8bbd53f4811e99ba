import { hash } from '@/utils'

/** Identifies what a form makes, through every draft and every attempt: ask for it once, when the form opens. */
export const newSaveTime = () => hash(`${Date.now()} ${Math.random()}`)
