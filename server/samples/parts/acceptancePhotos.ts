import type { PointResultWithPhotos } from '../../../src/services/processAcceptance/records'
import { sampleId } from '../../company/records'
import { acceptancePoints, type ProcessAcceptanceItem } from '../../dictionaries/records'
import { type PhotoSubject, sitePhotoAddress } from '../../drawings/photos'
import type { Store } from '../../store/store'
import type { Person } from './sites'

interface Taken {
  ProcessAcceptanceID: string
  item: Pick<ProcessAcceptanceItem, 'ProcessAcceptanceItemID' | 'ProcessAcceptanceItemName'>
  person: Person
  CreateTime: string
  /** The number of photos at each point. `first`: the number with which their file names begin. */
  photos: number
  first: number
  /** How many points of the process item have photos. By default, all of them. */
  points?: number
  CheckResult?: number
  Directions?: string
}

/** The address of the picture that lists show for an acceptance; empty if there is none. */
export const coverOf = ([first]: readonly PointResultWithPhotos[]) =>
  first?.ProcessAcceptancePointImgList?.[0]?.FileUrl ?? ''

/** The subject of a photo that fits a process item: bare reinforcement or a finished surface. */
export const subjectOfWork = (name: string): PhotoSubject => (/钢筋|模板|混凝土|预埋/.test(name) ? 'rebar' : 'mended')

/** Creates the entries and photos that a person has added at the points of a process item. */
export function photographed(store: Store, taken: Taken): PointResultWithPhotos[] {
  const { ProcessAcceptanceID, item, person, CreateTime, photos, first, CheckResult = 1, Directions = '' } = taken
  const { ProcessAcceptanceItemID, ProcessAcceptanceItemName } = item
  const idOf = (name: string) => sampleId(`${ProcessAcceptanceID} ${CheckResult} ${name}`)
  return store
    .table(acceptancePoints)
    .where({ ProcessAcceptanceItemID })
    .slice(0, taken.points)
    .map(({ AcceptancePointID, AcceptancePointName }, point) => ({
      ProcessAcceptancePointModel: {
        ID: idOf(`point ${point}`),
        ProcessAcceptanceID,
        AcceptancePointID,
        AcceptancePointName,
        ProcessAcceptanceItemID,
        ProcessAcceptanceItemName,
        Directions,
        CheckResult,
        CreaterID: person.ID,
        CreaterName: person.UserName,
        CreateTime,
        IsDeleted: false,
      },
      ProcessAcceptancePointImgList: Array.from({ length: photos }, (_, photo) => ({
        BusinessFileID: idOf(`photo ${point} ${photo}`),
        FileUrl: sitePhotoAddress(subjectOfWork(ProcessAcceptanceItemName), first + point * photos + photo),
        FileName: '现场照片.jpg',
        FileType: '.jpg',
      })),
    }))
}
