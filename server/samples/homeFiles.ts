import { PROBLEM_STATUS, STEP } from '../../src/services/checkProblems/actions'
import { sampleId } from '../company/records'
import { parameters } from '../dictionaries/records'
import type { Store } from '../store/store'
import { addStory, type Story } from './parts/problems'
import { Chance, DAY, sitesOf } from './parts/sites'

const THRESHOLD = 12

const reply: NonNullable<Story['steps']>[number] = [STEP.REPLY, 'rectifier', '已整改，请复查']
const story = (status: number, steps: Story['steps']): Story => ({ status, due: -20, text: '户内墙面平整度超标', photo: 'crack', steps })
const done = story(PROBLEM_STATUS.DONE, [reply, [STEP.AGREE, 'retester', '复查合格']])

/** Rooms by what stands open in them: one that can be closed, one whose problem waits for its second look. */
const files: Story[][] = [
  Array.from({ length: THRESHOLD }, () => done),
  [...Array.from({ length: THRESHOLD }, () => done), story(PROBLEM_STATUS.RECTIFIED, [reply])],
]

/** So many problems have to be done with before a room counts as looked through; two rooms where they are. */
export function fill(store: Store): void {
  store.table(parameters).put({ ParameterID: sampleId('parameter J'), Code: 'J', Value: String(THRESHOLD) })
  const [site] = sitesOf(store)
  const chance = new Chance(7)
  files.forEach((stories, place) => {
    const room = site?.rooms.at(-1 - place)
    stories.forEach((each, index) => room && addStory(
      store, { ...site!, rooms: [room] }, each, 30_000 + place * 100 + index, Date.now() - (90 - index) * DAY, chance,
    ))
  })
}
