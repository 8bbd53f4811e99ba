import type { PileType } from '../../../src/services/pileFoundation/records'
import { omitFields } from '../../company/lists'
import { sampleId } from '../../company/records'
import { type ParameterExt, parameterExtensions, settingParameters } from '../../dictionaries/records'
import { sitePhotoAddress } from '../../drawings/photos'
import type { Store } from '../../store/store'

const FILL_IN_FIELDS = '2c928803-2cf4-449a-832c-949da81bf0e8'
const PILE_TYPES = sampleId('parameter K')

interface Plan extends PileType {
  id: number
  diameters: string[]
  photos?: [name: string, tip: string, must?: true][]
  /** The fields to fill in for each pile. A field with a formula is calculated. */
  fields?: [name: string, must: boolean, formula?: string][]
}

/** The sample pile types. In the second one, a formula uses the result of a later one. The third one has no fields. */
export const pileTypes: Plan[] = [
  {
    id: 1,
    type: '预应力管桩',
    diameters: ['PHC-400', 'PHC-500', 'PHC-600'],
    photos: [
      ['桩身编号', '能看清桩号和桩长', true],
      ['接桩焊接', '焊缝饱满，无夹渣'],
      ['终压读数', '压力表读数清晰', true],
    ],
    fields: [
      ['桩长', true],
      ['接头数', false],
      ['送桩深度', false],
      ['入土深度', false, '[桩长]+[送桩深度]'],
    ],
  },
  {
    id: 2,
    type: '钻孔灌注桩',
    diameters: ['Φ700', 'Φ800', 'Φ1000'],
    guideText: '照片应能看清桩位、钢筋笼和孔口标高',
    imgList: [{ url: sitePhotoAddress('rebar', 71) }, { url: sitePhotoAddress('rebar', 72) }],
    fields: [
      ['直径', true],
      ['桩长', true],
      ['体积', true, '[截面积]*[桩长]'],
      ['截面积', true, '[直径]*[直径]*0.785'],
      ['实灌方量', false],
      ['充盈系数', false, '[实灌方量]/[体积]'],
      ['孔深', false],
      ['沉渣厚度', false],
      ['泥浆比重', false],
      ['混凝土强度等级', false],
    ],
  },
  { id: 3, type: '水泥搅拌桩', diameters: ['Φ500'] },
]

export const entryOf = (id: number, ItemName: string, name: string) => sampleId(`pile type ${id} ${ItemName} ${name}`)

export function fillPileTypes(store: Store): void {
  const Value = JSON.stringify(pileTypes.map((plan) => omitFields(plan, 'diameters', 'photos', 'fields')))
  store.table(settingParameters).put({ ParameterID: PILE_TYPES, Code: 'K', Value })
  for (const { id, diameters, photos = [], fields = [] } of pileTypes) {
    const add = (ItemName: string, names: string[], more: (index: number) => Partial<ParameterExt>) =>
      names.forEach((ParameterExtName, index) =>
        store.table(parameterExtensions).put({
          ParameterExtID: entryOf(id, ItemName, ParameterExtName),
          ParameterID: PILE_TYPES,
          ParameterValueID: String(id),
          ItemName,
          ParameterExtName,
          ParameterExtValue: '',
          IsMust: false,
          Number: index + 1,
          ...more(index),
        }),
      )
    add('桩径', diameters, () => ({}))
    add(
      '照片类型',
      photos.map(([name]) => name),
      (index) => {
        const [, ParameterExtValue, IsMust = false] = photos[index]!
        return { ParameterExtValue, IsMust }
      },
    )
    add(
      '填报字段',
      fields.map(([name]) => name),
      (index) => {
        const [, IsMust, formulaInfo] = fields[index]!
        const ParameterExtValue = formulaInfo ? JSON.stringify({ fillingInMethod: 2, formulaInfo }) : ''
        return { ParameterID: FILL_IN_FIELDS, IsMust, ParameterExtValue }
      },
    )
  }
}
