import { shell } from '@shell'
import { choosePeople, choosePerson } from '@/components/choosePeople'
import { NativeUtil } from '@/native'
import { isLossConfirmed } from '@/native/confirming'
import { type DocumentValues, type FormNode, initiator } from './values'

const EVERY_PARTY = [1, 2, 3] as const

export interface ApproversOptions {
  /** Among whose people the picker searches: the contract's party B, and a project. */
  unit: () => { ProjectID: string; OrgID: string | null }
  /** Said while there is no party B yet. */
  noUnit?: string
  /** The route names roles, each of which one person fills. */
  hasRoles?: () => boolean
  /** The names of the events that bring the answers, where others count on them. */
  events?: { confirmer: string; copied: string }
}

const PEOPLE = 'PEOPLE_SUBMIT'

/** Who confirms a document on site, and who gets a copy. */
export function useApprovers(
  values: DocumentValues<object>,
  {
    unit,
    noUnit = '请先选择对应合同',
    hasRoles = () => false,
    events = { confirmer: PEOPLE, copied: PEOPLE },
  }: ApproversOptions,
) {
  function partyB(OrgTypeList: readonly (1 | 2 | 3)[] = EVERY_PARTY) {
    const { ProjectID, OrgID } = unit()
    if (OrgID) return { coordinationStr: { ProjectID, OrgID, OrgTypeList }, online: true }
    shell.toast(noUnit)
    return null
  }

  const copied = () => values.copied.map(({ AccountID, AccountName }) => ({ id: AccountID, username: AccountName }))

  async function choose(OrgTypeList?: readonly (1 | 2 | 3)[]): Promise<FormNode | null> {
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

  const isInitiator = ({ AccountID }: FormNode) => values.nodes[0]?.AccountID === AccountID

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
    if (!(await isLossConfirmed('操作确认', '是否删除该人员？'))) return
    if (!values.nodes.includes(node)) return
    if (node.NodeID) values.removedNodes.push({ ...node, IsDeleted: 1 })
    values.nodes.splice(values.nodes.indexOf(node), 1)
  }

  return {
    add,
    /** Whoever started the document stays, and once it is submitted everybody does. */
    async tap(place: number) {
      if (place === 0 || values.isEdit) return
      await (hasRoles() ? fill(place) : remove(place))
    },
    async chooseCopied() {
      const wish = partyB()
      if (!wish) return
      const people = await choosePeople({ ...wish, title: '选择抄送人', chosen: copied(), event: events.copied })
      if (people) values.copied = people.map(({ id, username }) => ({ AccountID: id, AccountName: username }))
    },
  }
}

export type Approvers = ReturnType<typeof useApprovers>

/** The route of a new document, or of a draft: its author, and then the roles with whoever filled them before. */
export function routeWithRoles(first: FormNode, roles: readonly FormNode[], before: readonly FormNode[]): FormNode[] {
  return [
    first,
    ...roles.map((role) => {
      const known = before.findLast(({ ParameterExtID }) => ParameterExtID === role.ParameterExtID)
      return known ? { ...role, AccountID: known.AccountID, AccountName: known.AccountName, url: known.url } : role
    }),
  ]
}

const ROUTES = 'WorkFlowNodeList'
const routes = () => NativeUtil.session<Record<string, FormNode[]>>(ROUTES) ?? {}

/** Each kind of document has a route of its own to begin with. */
export const rememberRoute = (kind: string, nodes: readonly FormNode[]) =>
  NativeUtil.session(ROUTES, { ...routes(), [kind]: nodes })

/** A new document begins with those who confirmed the last one of its kind: in their roles, or when there were several. */
export function newRoute(roles: readonly FormNode[], kind?: string): FormNode[] {
  const before = (kind && routes()[kind]) || []
  if (roles.length) return routeWithRoles(initiator(), roles, before)
  return [
    initiator(),
    ...(before.length > 2
      ? before.slice(1).map(({ AccountID, AccountName, url }) => ({ AccountID, AccountName, url }))
      : []),
  ]
}
