import { shell } from '@shell'
import { choosePeople, choosePerson } from '@/components/choosePeople'
import { NativeUtil } from '@/native'
import { askToConfirmLoss } from '@/native/confirming'
import { currentProject } from '@/services/projects'
import { type DocumentValues, type Approver, currentUserAsApprover } from './values'

const EVERY_PARTY = [1, 2, 3] as const

export interface ApproverEditorOptions {
  /** The project and the contract's party B, for which the chooser lists people. */
  projectAndFirm: () => { ProjectID: string; OrgID: string | null }
  /** The toast if no party B is known yet. */
  noFirmText?: string
  /** True if each approver fills a role from the server's settings. */
  hasRoles?: () => boolean
  /** The names of the events with which the choosers return people, for pages where these names are fixed. */
  events?: { confirmer: string; copied: string }
}

const PEOPLE = 'PEOPLE_SUBMIT'

/** Lets the user choose the people who confirm a document on site, and those who get a copy. */
export function useApproverEditor(
  values: DocumentValues<object>,
  {
    projectAndFirm,
    noFirmText = '请先选择对应合同',
    hasRoles = () => false,
    events = { confirmer: PEOPLE, copied: PEOPLE },
  }: ApproverEditorOptions,
) {
  function partyB(OrgTypeList: readonly (1 | 2 | 3)[] = EVERY_PARTY) {
    const { ProjectID, OrgID } = projectAndFirm()
    if (OrgID) return { coordinationStr: { ProjectID, OrgID, OrgTypeList }, online: true }
    shell.toast(noFirmText)
    return null
  }

  const copied = () =>
    values.copyRecipients.map(({ AccountID, AccountName }) => ({ id: AccountID, username: AccountName }))

  async function choose(OrgTypeList?: readonly (1 | 2 | 3)[]): Promise<Approver | null> {
    const wish = partyB(OrgTypeList)
    if (!wish) return null
    const person = await choosePerson({
      ...wish,
      title: '项目现场确认人员',
      checkerValue: [],
      chosen: copied(),
      event: events.confirmer,
    })
    return person && { AccountID: person.id, AccountName: person.username, url: person.url }
  }

  const isInitiator = ({ AccountID }: Approver) => values.nodes[0]?.AccountID === AccountID

  async function add() {
    const person = await choose()
    if (!person) return
    if (values.nodes.some(({ AccountID }) => AccountID === person.AccountID)) return shell.toast('该人员已存在')
    values.nodes.push(person)
  }

  async function fill(place: number) {
    const { ParameterExtID = null, ParameterExtName = null, Value = null } = values.nodes[place]!
    const person = await choose(Value ? (JSON.parse(Value) as (1 | 2 | 3)[]) : undefined)
    if (!person) return
    if (isInitiator(person)) return shell.toast('该人员已存在')
    values.nodes[place] = { ...person, ParameterExtID, ParameterExtName, Value }
  }

  async function remove(place: number) {
    const node = values.nodes[place]!
    if (!(await askToConfirmLoss('操作确认', '是否删除该人员？'))) return
    if (!values.nodes.includes(node)) return
    values.nodes.splice(values.nodes.indexOf(node), 1)
  }

  return {
    add,
    /**
     * Lets the user choose a person for the tapped role, or remove the tapped person. Does nothing for the author, and
     * nothing once the document was submitted.
     */
    async tap(place: number) {
      if (place === 0 || values.isEdit) return
      await (hasRoles() ? fill(place) : remove(place))
    },
    async chooseCopied() {
      const wish = partyB()
      if (!wish) return
      const people = await choosePeople({ ...wish, title: '选择抄送人', chosen: copied(), event: events.copied })
      if (people) values.copyRecipients = people.map(({ id, username }) => ({ AccountID: id, AccountName: username }))
    },
  }
}

export type ApproverEditor = ReturnType<typeof useApproverEditor>

/** The author, followed by the roles. Each role begins with the person who filled it in `before`, if any. */
export function approversForRoles(
  first: Approver,
  roles: readonly Approver[],
  before: readonly Approver[],
): Approver[] {
  return [
    first,
    ...roles.map((role) => {
      const known = before.findLast(({ ParameterExtID }) => ParameterExtID === role.ParameterExtID)
      return known ? { ...role, AccountID: known.AccountID, AccountName: known.AccountName, url: known.url } : role
    }),
  ]
}

const ROUTES = 'WorkFlowNodeList'
type RememberedApprover = Approver & { ProID: string | null }
const routes = () => NativeUtil.session<Record<string, RememberedApprover[]>>(ROUTES) ?? {}

/** Remembers the approvers for the project's next new document of this kind. */
export const rememberApprovers = (kind: string, nodes: readonly Approver[], ProID: string | null) =>
  NativeUtil.session(ROUTES, { ...routes(), [kind]: nodes.map((node) => ({ ...node, ProID })) })

/**
 * The approvers with whom a new document begins: its author, then the roles with the people remembered in this project.
 * Without roles, remembered approvers follow the author only if there are at least two.
 */
export function initialApprovers(roles: readonly Approver[], kind?: string): Approver[] {
  const project = currentProject()?.ProID
  const before = ((kind && routes()[kind]) || []).filter(({ ProID }) => ProID === project)
  if (roles.length) return approversForRoles(currentUserAsApprover(), roles, before)
  return [
    currentUserAsApprover(),
    ...(before.length > 2
      ? before.slice(1).map(({ AccountID, AccountName, url }) => ({ AccountID, AccountName, url }))
      : []),
  ]
}
