import { sampleAccounts, samplePassword } from '../company/plan'
import { renderWebsitePage } from './layout'

const style = `
  body { max-width: 960px; }
  form, #problems { margin-bottom: 24px; }
  label { display: block; margin: 8px 0; }
  select, textarea, button { min-height: 44px; font: inherit; }
  select, textarea { display: block; box-sizing: border-box; width: 100%; }
  button { margin: 8px 8px 8px 0; padding: 0 20px; border: 0; border-radius: 6px; background: #0096f9; color: #fff; }
  #problems label { display: flex; gap: 8px; padding: 6px 0; border-bottom: 1px solid #e3e8ec; }
  #problems b { flex: none; width: 4em; }
  #problems span { flex: 1; }
  #said { min-height: 1.7em; color: #b46400; font-weight: 600; }`

const content = `
<label>项目<select id="project"></select></label>
<form id="found">
  <h2>移交问题</h2>
  <label>房间<select id="room"></select></label>
  <label>类型<select id="type"><option value="1">模拟验房</option><option value="2">工地开发</option><option value="3">集中交付</option><option value="4">维修工单</option></select></label>
  <label>问题描述，每行一个问题<textarea id="texts" rows="3" required></textarea></label>
  <button>移交</button>
</form>
<h2>处理问题</h2>
<label>整改人<select id="person"></select></label>
<p id="actions"><button value="Assign">指派</button><button value="Agree">同意销项</button><button value="Refuse">不同意销项</button><button value="Close">关闭</button></p>
<p id="said" role="status"></p>
<div id="problems"></div>`

// The functions below are sent to the browser as text: there they can only use what `script` contains.

interface Desk {
  rooms: { RoomID: string; name: string }[]
  people: { AccountID: string; name: string }[]
  problems: { id: string; Status: number; text: string; place: string; person?: string }[]
}

let token = ''
declare const account: { UserName: string; Password: string }

async function ask<T>(path: string, PostContent: unknown): Promise<T> {
  const body = JSON.stringify({ Token: token, PostContent, saveLocalTime: Date.now() })
  const response = await fetch(`/${path}`, { method: 'POST', body })
  const answer = (await response.json()) as { State: number; Msg: string; PostContent: T }
  if (answer.State !== 1) throw new Error(answer.Msg)
  return path.endsWith('VENAPPLogin') ? (answer.Msg as T) : answer.PostContent
}

function field(id: string): HTMLSelectElement {
  return document.querySelector<HTMLSelectElement>(`#${id}`)!
}

function offer(id: string, choices: [value: string, text: string][]) {
  const { value } = field(id)
  field(id).replaceChildren(...choices.map(([key, text]) => new Option(text, key, false, key === value)))
}

async function refresh() {
  const desk = await ask<Desk>('MORV.Api.Admin/CustomerService/GetDesk', field('project').value)
  offer(
    'room',
    desk.rooms.map((room) => [room.RoomID, room.name]),
  )
  offer(
    'person',
    desk.people.map((person) => [person.AccountID, person.name]),
  )
  const states: Record<number, string> = {
    1: '待整改',
    2: '待销项',
    3: '待指派',
    8: '已关闭',
    9: '已退回',
    200: '已销项',
    255: '已作废',
  }
  document.querySelector('#problems')!.replaceChildren(
    ...desk.problems.map(({ id, Status, text, place, person }) => {
      const row = document.createElement('label')
      const tick = Object.assign(document.createElement('input'), { type: 'checkbox', value: id })
      const state = Object.assign(document.createElement('b'), { textContent: states[Status] })
      const name = Object.assign(document.createElement('span'), { textContent: `${place} ${text}` })
      row.append(tick, state, name, person ?? '')
      return row
    }),
  )
}

async function act(action: string, wish: object, done: string) {
  const said = document.querySelector('#said')!
  said.textContent = ''
  try {
    await ask(`MORV.Api.Admin/CustomerService/${action}`, wish)
    await refresh()
    said.textContent = done
  } catch (error) {
    said.textContent = (error as Error).message
  }
}

function handOver(event: Event) {
  event.preventDefault()
  const texts = field('texts')
    .value.split('\n')
    .map((text) => text.trim())
    .filter(Boolean)
  void act(
    'HandOver',
    { RoomID: field('room').value, CheckProblemType: Number(field('type').value), texts },
    `已移交${texts.length}个问题`,
  )
}

function handle({ target }: Event) {
  const { value, textContent } = target as HTMLButtonElement
  if (!value) return
  const ids = [...document.querySelectorAll<HTMLInputElement>('#problems :checked')].map((tick) => tick.value)
  void act(value, { ids, AccountID: field('person').value }, `${textContent}：${ids.length}个问题`)
}

async function begin() {
  token = await ask<string>('MORV.Api.Login/Account/VENAPPLogin', account)
  const projects = await ask<{ ProID: string; ProName: string }[]>('MORV.Api.Admin/CustomerService/GetProjects', null)
  offer(
    'project',
    projects.map((project) => [project.ProID, project.ProName]),
  )
  await refresh()
}

/** The page signs in with this account: a manager of the group sees all its projects. */
const UserName = sampleAccounts.find(({ places }) => places.some(({ role }) => role === 'groupManager'))!.mobile

export const customerServicePage = renderWebsitePage({
  title: '客户服务中心',
  style,
  content,
  script: `const account = ${JSON.stringify({ UserName, Password: samplePassword })}
let token = ''
${[ask, field, offer, refresh, act, handOver, handle, begin].join('\n')}
document.querySelector('#found').onsubmit = handOver
document.querySelector('#actions').onclick = handle
document.querySelector('#project').onchange = refresh
void begin()`,
})
