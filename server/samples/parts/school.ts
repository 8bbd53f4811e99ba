import { QUESTION_TYPE } from '../../../src/services/school/records'
import { sampleId } from '../../company/records'
import { sitePhotoAddress } from '../../drawings/photos'
import type { Exam, ExamQuestion } from '../../work/school/exams'

interface QuestionText {
  title: string
  type: number
  score: number
  /** The texts of the options. Right ones begin with "*". */
  options: string[]
  /** The pictures of the question and of some options, by their index. */
  pictures?: { question?: string; options?: Record<number, string> }
  isOptional?: boolean
}

const { SINGLE, SEVERAL, JUDGEMENT } = QUESTION_TYPE

const groups: Record<string, QuestionText[]> = {
  单选题: [
    {
      title: '高处作业是指坠落高度基准面多少米及以上的作业？',
      type: SINGLE,
      score: 10,
      options: ['1 米', '*2 米', '3 米', '5 米'],
    },
    {
      title: '图中的质量缺陷属于哪一类？',
      type: SINGLE,
      score: 10,
      options: ['*裂缝', '渗漏', '露筋'],
      pictures: { question: sitePhotoAddress('crack', 41) },
    },
  ],
  多选题: [
    {
      title: '下列哪些情况必须停工整改？',
      type: SEVERAL,
      score: 30,
      options: ['*洞口没有防护', '*安全带低挂高用', '材料码放整齐', '已整改的墙面'],
      pictures: { options: { 0: sitePhotoAddress('opening', 42), 3: sitePhotoAddress('mended', 43) } },
    },
    { title: '进入施工现场应佩戴哪些防护用品？', type: SEVERAL, score: 20, options: ['*安全帽', '*反光背心', '拖鞋'] },
  ],
  判断题: [
    { title: '六级以上大风天气可以进行塔吊吊装作业。', type: JUDGEMENT, score: 10, options: ['正确', '*错误'] },
    {
      title: '隐蔽工程未经验收不得进入下一道工序。',
      type: JUDGEMENT,
      score: 20,
      options: ['*正确', '错误'],
      isOptional: true,
    },
  ],
}

function question(
  exam: string,
  { title, type, score, options, pictures, isOptional }: QuestionText,
  number = 0,
): ExamQuestion {
  const id = `question ${exam} ${title} ${number}`
  return {
    QuestionID: sampleId(id),
    Title: title,
    Type: type,
    Score: score,
    IsMustAnswer: !isOptional,
    ImgUrl: pictures?.question ?? '',
    options: options.map((text, place) => ({
      QuestionOptionID: sampleId(`${id} ${place}`),
      Content: text.replace('*', ''),
      IsTrue: text.startsWith('*'),
      ImgUrl: pictures?.options?.[place] ?? '',
    })),
  }
}

export const sampleGroups = (exam: string): Exam['groups'] =>
  Object.entries(groups).map(([GroupName, texts]) => ({
    QuestionGroupID: sampleId(`question group ${exam} ${GroupName}`),
    GroupName,
    questions: texts.map((text) => question(exam, text)),
  }))

/** The questions of a long exam, each with pictures. */
export function longGroups(exam: string, count: number): Exam['groups'] {
  const texts = Object.values(groups).flat()
  const questions = Array.from({ length: count }, (_, number) => {
    const text = texts[number % texts.length]!
    const picture = sitePhotoAddress('leak', number % 9)
    return question(exam, { ...text, score: 1, pictures: { question: picture, options: { 0: picture } } }, number)
  })
  return [{ QuestionGroupID: sampleId(`question group ${exam}`), GroupName: '综合题', questions }]
}
