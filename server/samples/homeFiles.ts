import { PROBLEM_STATUS, PROBLEM_STEP } from '../../src/services/checkProblems/actions'
import { MEASURED_BY_ROOM } from '../../src/services/measuredQuantity/rules'
import { sampleId } from '../company/records'
import { measureItems, settingParameters } from '../dictionaries/records'
import type { Store } from '../store/store'
import { assignProblemTask } from '../work/checkProblems'
import { addAcceptance } from './finishedAcceptances'
import { addVisits } from './finishedMeasurements'
import { addStory, type Story } from './parts/problems'
import { Chance, DAY, sitesOf } from './parts/sites'

const THRESHOLD = 12

const reply: NonNullable<Story['steps']>[number] = [PROBLEM_STEP.REPLY, 'rectifier', '已打磨，请复验']
const story = (status: number, steps: Story['steps']): Story => ({
  status,
  due: -20,
  text: '剪力墙平整度超标，需打磨',
  checkItem: ['土建', '外观质量'],
  photo: 'crack',
  steps,
})
const done = story(PROBLEM_STATUS.DONE, [reply, [PROBLEM_STEP.AGREE, 'retester', '复验合格']])

const passed = Array.from({ length: THRESHOLD }, () => done)
/** Room 301 has only finished problems. In room 302, one more problem is rectified and waits for its check. */
const files: Record<string, Story[]> = { 301: passed, 302: [...passed, story(PROBLEM_STATUS.RECTIFIED, [reply])] }

/** Sets how many finished problems a room needs to count as ready, and adds two rooms that have them. */
export function fill(store: Store): void {
  store.table(settingParameters).put({ ParameterID: sampleId('parameter J'), Code: 'J', Value: String(THRESHOLD) })
  const [building] = sitesOf(store)
  const [item] = store.table(measureItems).where({ Level: 1, MeasureMode: MEASURED_BY_ROOM })
  if (!building || !item) return
  const chance = new Chance(7)
  for (const [name, stories] of Object.entries(files)) {
    const rooms = building.rooms.filter(({ RoomName }) => RoomName === name).slice(0, 1)
    const site = { ...building, rooms }
    stories.forEach((each, index) => {
      const time = Date.now() - (45 - index) * DAY
      const problem = addStory(store, site, each, Number(name) * 100 + index, time, chance)
      if (problem.Status === PROBLEM_STATUS.RECTIFIED) assignProblemTask(store, problem, time)
    })
    addAcceptance(store, site, Date.now() - 12 * DAY, chance)
    addVisits(store, { site, room: rooms[0]!, item }, Date.now() - 10 * DAY, chance)
  }
}
