import { renderWebsitePage } from './layout'

const style = `
  label { display: block; margin-top: 16px; }
  input:not([type=checkbox]), select { display: block; width: 100%; min-height: 44px; padding: 0 12px; border: 1px solid #7c8a97; border-radius: 6px; background: #fff; font: inherit; box-sizing: border-box; }
  fieldset { max-height: 320px; margin: 16px 0 0; padding: 8px 12px; overflow: auto; border: 1px solid #7c8a97; border-radius: 6px; }
  fieldset label { display: flex; gap: 8px; align-items: center; min-height: 44px; margin: 0; }
  button { min-height: 44px; margin-top: 24px; padding: 0 24px; border: 0; border-radius: 6px; background: #0070c0; color: #fff; font: inherit; }
  [role=status] { margin-top: 16px; font-weight: 600; }`

const content = `
<form id="signIn">
  <p>发布信息收集任务，供测试使用。用示例账号登录，任务以该账号所在组织的名义发布。</p>
  <label>账号<input name="UserName" required autocomplete="username"></label>
  <label>密码<input name="Password" type="password" required autocomplete="current-password"></label>
  <button>登录</button>
</form>
<form id="task" hidden>
  <label>任务名称<input name="InfoGetTaskName" required maxlength="100"></label>
  <label>模板<select name="InfoGetTemplateID"></select></label>
  <label>填报范围<select name="FillEimension"></select></label>
  <label>截止时间<input name="EndTime" type="datetime-local" step="1" required></label>
  <fieldset><legend>填报人</legend></fieldset>
  <button>发布</button>
</form>
<p role="status"></p>`

// The functions below are sent to the browser as text: there they can only use what `script` contains.

interface Choices {
  templates: { IGTID: string; IGTName: string }[]
  dimensions: { level: number; name: string }[]
  people: { AccountID: string; UserName: string; Mobile: string; OrgName: string }[]
}

interface Answer {
  State: number
  Msg: string
  PostContent: Choices
}

async function ask(path: string, request: object): Promise<Answer> {
  const response = await fetch(path, { method: 'POST', body: JSON.stringify(request) })
  const answer = (await response.json()) as Answer
  if (answer.State !== 1) throw new Error(answer.Msg)
  return answer
}

function say(text: string) {
  document.querySelector('[role=status]')!.textContent = text
}

function offer(name: string, options: HTMLOptionElement[]) {
  document.querySelector(`[name=${name}]`)!.append(...options)
}

function showForm({ templates, dimensions, people }: Choices) {
  const [signIn, task] = document.forms as unknown as [HTMLFormElement, HTMLFormElement]
  offer(
    'InfoGetTemplateID',
    templates.map(({ IGTID, IGTName }) => new Option(IGTName, IGTID)),
  )
  offer(
    'FillEimension',
    dimensions.map(({ level, name }) => new Option(name, String(level))),
  )
  for (const { AccountID, UserName, Mobile, OrgName } of people) {
    const label = document.createElement('label')
    const box = Object.assign(document.createElement('input'), { type: 'checkbox', name: 'person', value: AccountID })
    label.append(box, `${UserName} ${Mobile} ${OrgName}`)
    task.querySelector('fieldset')!.append(label)
  }
  signIn.hidden = true
  task.hidden = false
}

function start() {
  const actions = '/MORV.Api.Admin/Engineering/InfoGetTask/'
  const [signIn, task] = document.forms as unknown as [HTMLFormElement, HTMLFormElement]
  let Token = ''
  signIn.onsubmit = (event) => {
    event.preventDefault()
    const PostContent = { ...Object.fromEntries(new FormData(signIn)), ClientID: null }
    ask('/MORV.Api.Login/Account/VENAPPLogin', { PostContent })
      .then((answer) => {
        Token = answer.Msg
        return ask(`${actions}GetPublicationList`, { Token, PostContent: {} })
      })
      .then((answer) => {
        say('')
        showForm(answer.PostContent)
      })
      .catch((error: Error) => say(error.message))
  }
  task.onsubmit = (event) => {
    event.preventDefault()
    const values = new FormData(task)
    const EndTime = new Date(String(values.get('EndTime'))).toISOString()
    const PostContent = {
      InfoGetTaskName: values.get('InfoGetTaskName'),
      InfoGetTemplateID: values.get('InfoGetTemplateID'),
      FillEimension: Number(values.get('FillEimension')),
      EndTime,
      AccountIDList: values.getAll('person'),
    }
    ask(`${actions}Publish`, { Token, PostContent, saveLocalTime: Date.now() }).then(
      () => say('任务已发布'),
      (error: Error) => say(error.message),
    )
  }
}

/** A page that publishes tasks for the information collection, which the application itself can't do. */
export const collectionPage = renderWebsitePage({
  title: '发布信息收集任务',
  style,
  content,
  script: `${[ask, say, offer, showForm, start].join('\n')}\nstart()`,
})
