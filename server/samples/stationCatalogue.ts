import { sampleId, NO_ID } from '../company/records'
import { type StationItemText, type StationTexts, stationTexts } from '../dictionaries/stationTexts'
import { stationCheckItems, stationTargets, stationTypes } from '../dictionaries/stationTypes'
import type { Store } from '../store/store'
import { timeWithDashes } from '../times'

const begin = new Date(2024, 3, 1, 9).getTime()

/** Adds types of side stations, with their check items and the values to measure. */
class Catalogue {
  private time = begin

  constructor(private readonly store: Store) {}

  /** Returns a later time at each call: lists show rows in the order of their creation. */
  private now = () => timeWithDashes((this.time += 60_000))

  addType(trade: string, SupervisorTypeName: string, ParentCheckItemID: string): string {
    return this.store.table(stationTypes).put({
      SupervisorTypeID: sampleId(`station type ${trade} ${ParentCheckItemID} ${SupervisorTypeName}`),
      SupervisorTypeName,
      ParentCheckItemID,
      ProfessionID: sampleId(`profession ${trade}`),
      ProfessionName: trade,
      CheckItemType: '1',
      CreateTime: this.now(),
    }).SupervisorTypeID
  }

  addItem(type: { SupervisorTypeID: string; SupervisorTypeName: string }, text: StationItemText) {
    const [CheckStage, CheckItemName, CheckDescription, IsUploadImg, targets = {}] = text
    const SupervisorTypeCheckItemID = sampleId(`${type.SupervisorTypeID} ${CheckItemName}`)
    this.store.table(stationCheckItems).put({
      ...type,
      SupervisorTypeCheckItemID,
      CheckStage,
      CheckItemName,
      CheckDescription,
      IsUploadImg,
      CreateTime: this.now(),
    })
    Object.entries(targets).forEach(([TargetName, TargetUnit], ObjIndex) =>
      this.store.table(stationTargets).put({
        SupervisorTypeTargetID: sampleId(`${SupervisorTypeCheckItemID} ${TargetName}`),
        SupervisorTypeCheckItemID,
        TargetName,
        TargetUnit,
        ObjIndex,
      }),
    )
  }

  add(trade: string, texts: StationTexts, parent = NO_ID) {
    for (const [SupervisorTypeName, below] of Object.entries(texts)) {
      const SupervisorTypeID = this.addType(trade, SupervisorTypeName, parent)
      if (!Array.isArray(below)) this.add(trade, below, SupervisorTypeID)
      else for (const item of below) this.addItem({ SupervisorTypeID, SupervisorTypeName }, item)
    }
  }
}

export function fill(store: Store): void {
  const catalogue = new Catalogue(store)
  for (const [trade, texts] of Object.entries(stationTexts)) catalogue.add(trade, texts)
}

/** Adds 60 groups of 49 types each. One type has 40 check items. */
export function fillMany(store: Store): void {
  const catalogue = new Catalogue(store)
  const items = Array.from({ length: 40 }, (_, number): StationItemText => [
    '施工中',
    `检查项${number + 1}`,
    '按施工方案检查',
    false,
    { 实测值: 'mm' },
  ])
  catalogue.add(
    '土建',
    Object.fromEntries(
      Array.from({ length: 60 }, (_, group) => [
        `分部${group + 1}`,
        Object.fromEntries(
          Array.from({ length: 49 }, (__, type) => [`旁站项${group + 1}-${type + 1}`, group || type ? [] : items]),
        ),
      ]),
    ),
  )
}
