import { writeFileSync } from 'node:fs'
import type { Page } from 'playwright-core'
import { PhoneUser } from './person'

/** Writes a WebM video of half a second. */
export async function writeVideo(page: Page, path: string): Promise<string> {
  const data = await page.evaluate(async () => {
    const canvas = Object.assign(document.createElement('canvas'), { width: 160, height: 120 })
    const context = canvas.getContext('2d')!
    const parts: Blob[] = []
    const recorder = new MediaRecorder(canvas.captureStream(20), { mimeType: 'video/webm' })
    recorder.ondataavailable = ({ data: part }) => void parts.push(part)
    const end = new Promise((resolve) => {
      recorder.onstop = resolve
    })
    recorder.start()
    for (let picture = 0; picture < 12; picture++) {
      context.fillStyle = picture % 2 ? '#063' : '#036'
      context.fillRect(0, 0, 160, 120)
      await new Promise((resolve) => setTimeout(resolve, 40))
    }
    recorder.stop()
    await end
    return btoa(String.fromCharCode(...new Uint8Array(await new Blob(parts).arrayBuffer())))
  })
  writeFileSync(path, Buffer.from(data, 'base64'))
  return path
}

interface Finding {
  passed?: boolean
  photo?: boolean
  video?: string
  note?: string
}

/** A supervisor who watches a construction step on site and records it. */
export class SideStationUser extends PhoneUser {
  form = () => this.page('stationAdd')

  /** Opens the form for a new record: chooses the construction step, then the building and its floor. */
  async begin(types: string[], building: string, place: string) {
    const list = await this.open('stationManagementIndex')
    await list.getByRole('button', { name: '开始旁站' }).click()
    const tree = await this.page('selectStationTree')
    for (const type of types) await tree.getByText(type, { exact: true }).click()
    const parts = await this.page('selectStationParts')
    await parts.getByText(building, { exact: true }).click()
    await parts.getByRole('button', { name: place, exact: true }).click()
    return this.form()
  }

  async mark() {
    await (await this.form()).getByRole('button', { name: '位置标记' }).click()
    await (await this.page('markerPage')).locator('.marks').click()
    await this.tapTitleButton('提交')
    await this.form()
  }

  private async addFile(way: string, path: string) {
    const page = await this.page('constructionDetail')
    const dialog = page.getByRole('dialog')
    const count = await dialog.getByRole('button', { name: /^第\d+张$/ }).count()
    await dialog.getByRole('button', { name: '添加', exact: true }).click()
    const chooser = this.phone.page.waitForEvent('filechooser')
    await (await this.phone.view('UILiber/list')).getByText(way, { exact: true }).click()
    await (await chooser).setFiles(path)
    await dialog.getByRole('button', { name: `第${count + 1}张`, exact: true }).waitFor()
    await this.phone.inFront('#/constructionDetail')
  }

  /** Enters what was found. The keys are the names of the check items. */
  async judge(findings: Record<string, Finding>) {
    await (await this.form()).getByRole('button', { name: '施工情况' }).click()
    const page = await this.page('constructionDetail')
    for (const [item, { passed = true, photo, video, note = '' }] of Object.entries(findings)) {
      const section = page.locator('section').filter({ hasText: item })
      await section.getByRole('button', { name: passed ? '合格' : '不合格', exact: true }).click()
      const dialog = page.getByRole('dialog')
      if (photo) await this.addFile('拍照', this.photo)
      if (video) await this.addFile('拍视频', video)
      await dialog.getByRole('textbox').fill(note)
      await dialog.getByRole('button', { name: '确认' }).click()
      await dialog.waitFor({ state: 'hidden' })
    }
    await this.tapTitleButton('确认')
    await this.form()
  }

  async measure(values: Record<string, string>) {
    await (await this.form()).getByRole('button', { name: '检测数据' }).click()
    const page = await this.page('checkDataDescription')
    for (const [target, value] of Object.entries(values)) {
      await page.locator('.line').filter({ hasText: target }).locator('input').fill(value)
    }
    await this.tapTitleButton('提交')
    await this.form()
  }

  async raiseProblem(unit: string, person: string, supplement: string) {
    await (await this.form()).getByRole('button', { name: '检查问题' }).click()
    await (await this.page('constructionProblemIndex')).getByRole('button', { name: '新增问题' }).click()
    const problem = await this.page('constructionAddProblem')
    await problem.getByPlaceholder('问题补充').fill(supplement)
    await problem.getByRole('button', { name: '责任单位' }).click()
    await (await this.page('companyPage')).getByText(unit, { exact: true }).first().click()
    await (await this.page('peopleSelect')).getByText(person, { exact: true }).first().click()
    await this.page('constructionAddProblem')
    await this.tapTitleButton('提交')
    await (await this.page('constructionProblemIndex')).getByText('待上传').waitFor()
    await this.goBack('#/stationAdd')
  }

  /** The text that a cell of the form shows beside its label. */
  async cellText(cell: string) {
    return (await (await this.form()).getByRole('button', { name: cell }).innerText()).replace(cell, '').trim()
  }
}
