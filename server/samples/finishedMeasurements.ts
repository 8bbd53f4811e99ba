import { sampleId, zeroId } from '../company/records'
import { measureItems } from '../dictionaries/records'
import type { Store } from '../store/store'
import { slashTime } from '../times'
import { measurements } from '../work/measurements'
import { type Chance, fillSites, placeOf, type Site } from './parts/sites'

function addMeasurement(store: Store, site: Site, time: number, chance: Chance) {
  const { ProID, ProName } = site.project
  const items = store.table(measureItems).all()
  const measuredByRoom = items.filter(({ Level, MeasureMode }) => Level === 1 && MeasureMode === 2)
  const { MeasureItemID, MeasureItemName } = chance.pick(measuredByRoom)
  const [CheckObj, people] = chance.pick([[1, site.builders], [2, site.supervisors], [3, site.engineers]] as const)
  const measurer = chance.pick(people)
  const MeasureID = sampleId(`measurement ${ProID} ${chance.next()}`)
  const lines = items.filter(({ ParentID }) => ParentID === MeasureItemID).map(line => {
    const [Total, Burst] = [10 + chance.below(11), chance.below(3)]
    return {
      MeasureDetailID: sampleId(`${MeasureID} ${line.MeasureItemID}`), MeasureID, MeasureItemID: line.MeasureItemID,
      MeasureItemName: line.MeasureItemName, Total, Burst, PassRate: (Total - Burst) / Total,
    }
  })
  store.table(measurements).put({
    MeasureID, ProID, MeasureDetailList: lines, ImgFileList: [],
    MeasureModel: {
      MeasureID, ProID, ProName, BuildingUnitID: zeroId, ...placeOf(site, chance), MeasureItemID, MeasureItemName,
      CheckObj, PassRate: lines.reduce((sum, { PassRate }) => sum + PassRate, 0) / (lines.length || 1), Description: '',
      CreaterID: measurer.ID, UpdateName: measurer.UserName, CreateTime: slashTime(time), UpdateTime: slashTime(time),
    },
  })
}

/** What the sites have measured in the last weeks. */
export const fill = (store: Store) => fillSites(store, (...work) => addMeasurement(store, ...work))
