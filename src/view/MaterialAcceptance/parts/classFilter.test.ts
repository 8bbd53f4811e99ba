import { expect, it } from 'vitest'
import { createCascaderFilter, chosenCascaderEntries } from '@/components/filterBar/items'
import { materialTypeTree } from '@/services/materialAcceptance'
import { preselectMaterialType } from './classFilter'

const row = (MaterialTypeID: string, ParentID = '') => ({ MaterialTypeID, MaterialTypeName: MaterialTypeID, ParentID })
const classes = [
  row('结构'),
  row('钢材', '结构'),
  row('型钢', '钢材'),
  row('螺纹钢', '钢材'),
  row('周转'),
  row('装饰'),
  row('石材', '装饰'),
]

it.each([
  ['螺纹钢', ['结构', '钢材', '螺纹钢'], '结构-钢材-螺纹钢'],
  ['石材', ['装饰', '石材'], '装饰-石材'],
  ['周转', ['周转'], '周转'],
  ['钢材', [], '材料分类'],
  ['', [], '材料分类'],
])('a list that was opened for the material type "%s" shows %j as chosen', (id, chosen, title) => {
  const item = createCascaderFilter('材料分类', materialTypeTree(classes))
  preselectMaterialType(item, id)
  expect([chosenCascaderEntries(item).map((entry) => entry.title), item.title]).toEqual([chosen, title])
})
