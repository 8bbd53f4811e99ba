/*
 * Follows one room of the grid on a signed-in phone while two other accounts change the state of
 * its problem by direct requests. The record of the problem is put together inside the page of the
 * room's file, so it carries the project and room the phone has selected. After each request the
 * grid is opened anew and the label of the room's button is polled until it names the new state.
 * The ID returned when the problem is created ties the later requests to it.
 */
import type { Frame } from 'playwright-core'
import { expect, it, onTestFinished } from 'vitest'
import { PhoneUser } from './support/person'
import { type RequestSender, signInWithoutPhone } from './support/requests'
import { startSite, TestPhone } from './support/site'

const PROBLEM = '灰缝不饱满，透光'

/** A problem record of the daily inspection, for the room whose file is open. */
const problemThere = (file: Frame) =>
  file.evaluate(async (ProblemDescription) => {
    // The callback runs in the page and can't reach the constants of this module, so the text
    // comes in as an argument.
    const { NativeUtil, DBUtils } = window as unknown as {
      NativeUtil: Record<'storage' | 'session', (key: string) => unknown>
      DBUtils: { sql: { select(table: string, where: object): Promise<Record<string, string>[]> } }
    }
    // The project is stored as JSON text and has to be parsed; the room and the user come back as
    // objects.
    const { ProID } = JSON.parse(NativeUtil.storage('NowProject') as string) as { ProID: string }
    const { BuildingID, BuildingName, FloorID, FloorName, RoomID, RoomName } = NativeUtil.session(
      'selectRoomItem',
    ) as Record<string, string>
    // Looks in the phone's own table. If the person isn't in it, reading the account below throws
    // and the test stops here.
    const [rectifier] = await DBUtils.sql.select('t_participants', { ProID, ParticipantsName: '高建军' })
    return {
      ProID,
      BuildingID,
      BuildingName,
      FloorID,
      FloorName,
      RoomID,
      RoomName,
      ProblemDescription,
      RectificationID: rectifier!.AccountID,
      RectificationName: '高建军',
      RectificationOrgID: rectifier!.OrgID,
      RetestID: (NativeUtil.storage('UserInfo') as { ID: string }).ID,
    }
  }, PROBLEM)

it('a room in the grid changes its colour with the state of its problem, and its file opens the records of the room', async () => {
  const server = await startSite()
  onTestFinished(() => server.close())
  const phone = await TestPhone.signedIn(server)
  onTestFinished(() => phone.close())
  const engineer = new PhoneUser(phone, '')
  const [owner, contractor] = (await Promise.all(
    ['13800000001', '13800000003'].map((number) => signInWithoutPhone(server.url, number)),
  )) as [RequestSender, RequestSender]
  let opened = 0
  /**
   * Opens the grid anew and returns a room's button. Each grid has an address of its own, by which the test finds it.
   */
  const room = async (number = '301') =>
    (await engineer.open(`ahomeA?again=${++opened}`)).getByRole('button', { name: new RegExp(`^${number}`) })

  await (await room('302')).click()
  let file = await engineer.page('ahomeADetail')
  await file.getByText('工序验收').click()
  await file.getByRole('listitem').first().click()
  await engineer.page('onlineAcceptance')
  await engineer.goBack('#/ahomeADetail')
  await file.getByText('实测实量').click()
  await file.locator('.van-cell').first().click()
  await engineer.page('onlineRealQuantity')
  await engineer.goBack('#/ahomeADetail')

  // The label starts with the number and goes on with the state, so the number finds the button in
  // whichever state the room is.
  const green = await room()
  await expect.poll(() => green.getAttribute('aria-label')).toBe('301 可关门')
  await green.click()
  file = await engineer.page('ahomeADetail')
  // The request takes a list of problems and answers with a list of IDs; one problem gives one ID.
  const {
    PostContent: [CheckProblemID],
  } = await owner<string[]>('CheckProblem/BatchCreate', [{ CheckProblemModel: await problemThere(file) }])
  const step = (Content: string) => ({ ProblemTrackingModel: { CheckProblemID, Content } })
  const red = await room()
  await expect.poll(() => red.getAttribute('aria-label')).toBe('301 待整改')
  await red.click()
  file = await engineer.page('ahomeADetail')
  await engineer.rows(file, PROBLEM).click()
  await (await engineer.page('ProjectProblemsDetail')).getByText(PROBLEM).first().waitFor()

  // The contractor's report leads to the state of waiting for a retest, and the owner's approval
  // brings the first label back.
  await contractor('CheckProblem/PendingRetest', step('已重新勾缝'))
  const orange = await room()
  await expect.poll(() => orange.getAttribute('aria-label')).toBe('301 待复验')
  await owner('CheckProblem/SalesItems', step('复查合格'))
  const greenAgain = await room()
  await expect.poll(() => greenAgain.getAttribute('aria-label')).toBe('301 可关门')
})
