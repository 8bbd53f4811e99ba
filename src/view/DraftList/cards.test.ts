import { expect, it } from 'vitest'
import { loadDraftKinds, type DraftRow } from '@/services/drafts'
import { toListedDraft } from './cards'

const kinds = Object.fromEntries(await loadDraftKinds())
const card = (kind: string, row: DraftRow) =>
  toListedDraft({ id: '', kind: kinds[kind]!, row, isQueued: false }, new Map([['p1', '滨江澜庭']]))
const photo = { thumb: 'photo' }

it.each<[string, DraftRow, object]>([
  [
    'getProblemDraft',
    { BuildingName: '3#楼', RoomName: '1203', pics: [] },
    { place: '3#楼 1203', picture: '', time: '' },
  ],
  ['getProblemDraft', { BuildingName: 'A', BuildingUnitName: '2', FloorName: '12' }, { place: 'A 2单元 12层' }],
  ['getProblemDraft', { ProID: 'p1', ProName: '云栖里' }, { project: '云栖里' }],
  ['getProgressDraft', { ProjectID: 'p1' }, { project: '滨江澜庭' }],
  ['getProblemDraft', { BuildingName: 'A', FloorName: '-1' }, { place: 'A -1层' }],
  [
    'getAcceptanceDraft',
    {
      saveLocalTime: new Date(2026, 4, 1, 8).getTime(),
      ProcessAcceptanceModel: { ProcessAcceptanceItemName: '钢筋绑扎', PositionStr: '5#楼，6层' },
      ProcessAcceptancePointList: [{ ProcessAcceptancePointImgList: [photo] }],
    },
    { name: '钢筋绑扎', place: '5#楼,6层', picture: 'photo', time: '2026-05-01 08:00:00' },
  ],
  [
    'getDsProblemDraft',
    { saveLocalTime: 'h1', CheckProblemModel: { CreateTime: '2026-05-01' } },
    { time: '2026-05-01' },
  ],
  [
    'getMaterialDraft',
    { imgTree: [{ imgs: [] }, { imgs: [photo] }], pics: [{ thumb: 'other' }] },
    { picture: 'photo' },
  ],
  ['getMaterialDraft', { imgTree: [{ imgs: [] }], pics: [photo] }, { picture: 'photo' }],
  ['getPileFoundationDraft', { imgTree: [{ imgs: [] }], imgList: [photo] }, { picture: '' }],
  [
    'getRealQuantityDraft',
    { saveLocalTime: 'k1', MeasureModel: { ProID: 'p1', BuildingName: '3#楼', FloorName: '2' } },
    { place: '3#楼-2层', time: '', project: '滨江澜庭' },
  ],
])('the card of a draft shows the fields that the draft has: %s', (kind, row, shown) => {
  expect(card(kind, row)).toMatchObject(shown)
})

it('the draft of a problem opens in the form of its kind, which reports changes to the list', () => {
  const form = (ProblemType: number, CheckProblemType = 1) =>
    kinds.getProblemDraft!.form({ ProblemType, CheckProblemType, saveLocalTime: 7 })
  const query = { saveLocalTime: 7, call: 4, parent: 'draftList' }
  expect([form(1), form(2), form(1, 3)]).toEqual([
    { route: 'checkProblemAdd', query },
    { route: 'inspectionProblemAdd', query },
    { route: 'realQuantityCheckProblemAdd', query: { saveLocalTime: 7, path: 'draftList' } },
  ])
})
