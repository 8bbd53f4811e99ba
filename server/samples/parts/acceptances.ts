import { type Project, sampleId } from '../../company/records'
import type { ProcessAcceptanceItem } from '../../dictionaries/records'
import type { Person } from './sites'

interface Told {
  ProcessAcceptanceID: string
  project: Project
  item: ProcessAcceptanceItem
  people: readonly [applicant: Person, acceptor: Person, copied?: Person]
  Status: number
  PositionStr: string
  ImgUrl: string
  declared: string
  /** Null while the acceptance waits for its decision. */
  ended: string | null
}

/** Creates the fields of an acceptance that lists show. */
export function acceptanceModel({ project, item, people, declared, ended, ...told }: Told) {
  const { ProcessAcceptanceItemID, ProcessAcceptanceItemName, ProfessionID, ProfessionName } = item
  const [applicant, acceptor, copied] = people
  return {
    ...told,
    ProcessAcceptanceItemID,
    ProcessAcceptanceItemName,
    ProfessionID,
    ProfessionName,
    ProID: project.ProID,
    ProName: project.ProName,
    ProjectOrgID: project.OrgID,
    IsDeleted: false,
    AcceptanceAccountStr: acceptor.ID,
    AcceptanceAccountNameStr: acceptor.UserName,
    CcAccountStr: copied?.ID ?? '',
    CcAccountNameStr: copied?.UserName ?? '',
    Schedule: 0,
    IsBasement: 0,
    AcceptanceNode: 0,
    CreaterID: applicant.ID,
    CreateTime: declared,
    DeclareTime: declared,
    EndTime: ended,
    UpdateTime: ended ?? declared,
  }
}

/** Returns functions that create the rows of an acceptance. Each row needs a different `name` or `LogType`. */
export function rowsOf(ProcessAcceptanceID: string) {
  const row = (name: string) => ({ ID: sampleId(`${ProcessAcceptanceID} ${name}`), ProcessAcceptanceID })
  return {
    row,
    log: (LogType: number, { ID, UserName, OrgName }: Person, CreateTime: string) => ({
      ...row(`log ${LogType}`),
      LogType,
      Content: '',
      CreaterID: ID,
      CreaterName: UserName,
      CreaterCompanyLevelName: OrgName,
      CreateTime,
    }),
  }
}
