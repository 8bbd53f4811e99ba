import { COURSE_CLASSIFY } from '../../src/services/school/records'
import { type Account, accounts, sampleId } from '../company/records'
import { sampleDocumentAddress } from '../drawings/documents'
import { type FilmView, lessonFilmAddress } from '../drawings/films'
import { sitePhotoAddress } from '../drawings/photos'
import type { Store } from '../store/store'
import { DAY, timeWithDashes } from '../times'
import {
  courseComments,
  courses,
  type LearnPlan,
  learnPlans,
  courseLessons,
  saveLessonProgress,
  schoolSettings,
} from '../work/school/courses'
import { examAttempts, type Exam, exams, calculateExamScore } from '../work/school/exams'
import { longGroups, sampleGroups } from './parts/school'

const daysFromNow = (days: number) => timeWithDashes(Date.now() + days * DAY)

const categories = ['安全生产', '质量管理', '法律法规', '新员工入职'].map((name) => ({
  id: sampleId(`course category ${name}`),
  name,
}))

const lecturers = [
  { id: sampleId('lecturer 1'), name: '郑国栋', introduction: '注册安全工程师，从事现场安全管理二十年。' },
  { id: sampleId('lecturer 2'), name: '苏慧敏', introduction: '集团质量中心高级讲师。' },
]

interface CourseText {
  name: string
  category: number
  /** The lessons with their length in seconds. */
  lessons: [name: string, seconds: number][]
  isElective?: boolean
  /** How far the sample learners have come. */
  state?: 'begun' | 'studied'
  hasNoDates?: boolean
}

const named: CourseText[] = [
  {
    name: '高处作业安全防护',
    category: 0,
    lessons: [
      ['安全带的正确系挂', 6],
      ['洞口与临边防护', 6],
    ],
  },
  {
    name: '混凝土浇筑质量控制',
    category: 1,
    lessons: [
      ['浇筑前的检查', 150],
      ['振捣与养护', 120],
    ],
    state: 'begun',
  },
  { name: '建设工程质量管理条例解读', category: 2, lessons: [['总则与责任', 60]], isElective: true },
  {
    name: '新员工入职安全教育',
    category: 3,
    lessons: [
      ['现场纪律', 60],
      ['应急处置', 60],
    ],
    state: 'studied',
  },
  {
    name: '绿色施工与扬尘治理',
    category: 0,
    lessons: [['六个百分百', 90]],
    isElective: true,
    state: 'studied',
    hasNoDates: true,
  },
]

const subjects = [
  '钢筋工程',
  '模板工程',
  '防水工程',
  '砌体工程',
  '装饰工程',
  '机电安装',
  '临时用电',
  '塔吊作业',
  '深基坑',
  '脚手架',
  '消防管理',
  '测量放线',
]
const further = subjects.flatMap((subject, place): CourseText[] => [
  { name: `${subject}施工要点`, category: 1, lessons: [['施工要点', 90]], isElective: place % 3 === 0 },
  {
    name: `${subject}案例分析`,
    category: 0,
    lessons: [['案例分析', 60]],
    state: 'studied',
    isElective: place % 4 === 0,
  },
])

/** The first six sample accounts, which take all sample courses. */
const learnersOf = (store: Store): Readonly<Account>[] =>
  store
    .table(accounts)
    .all()
    .filter(({ Mobile }) => /^1380000000[1-6]$/.test(Mobile))

const materials = ['安全操作规程.pdf', '现场示意图.jpg', '培训讲义.docx', '补充说明.txt']

function addCourse(
  store: Store,
  { name, category, lessons: films, isElective, hasNoDates }: CourseText,
  people: string[],
): LearnPlan {
  const CourseID = sampleId(`course ${name}`)
  const { id, name: CourseCategoryName } = categories[category]!
  const places = materials.map((file, place) => ({ file, place }))
  store.table(courses).put({
    CourseID,
    CourseName: name,
    CourseCategoryID: id,
    CourseCategoryName,
    CourseCredit: isElective ? 1 : 2,
    CourseLogo: sitePhotoAddress(category ? 'rebar' : 'opening', name.length),
    TotalPeriod: Math.ceil(films.reduce((sum, [, time]) => sum + time, 0) / 60),
    CourseIntroduce: `<p>本课程介绍<strong>${name}</strong>的基本要求和常见问题。</p><ul><li>结合现场案例</li><li>学完后参加考试</li></ul>`,
    CcAccountStr: lecturers.map((lecturer) => lecturer.id).join(','),
    CcAccountNameStr: lecturers.map((lecturer) => lecturer.name).join(','),
    files: places.map(({ file, place }) => {
      const [title = '', type = ''] = file.split('.')
      return {
        CourseFileID: sampleId(`${CourseID} ${file}`),
        FileName: file,
        FileUrl: sampleDocumentAddress(title, type),
        Number: place,
      }
    }),
  })
  films.forEach(([Name, seconds], place) => {
    const view = `${place % 3}${category % 2}0` as FilmView
    const CourseDetailsID = sampleId(`lesson ${name} ${Name}`)
    store
      .table(courseLessons)
      .put({ CourseDetailsID, CourseID, Name, Number: place + 1, FileUrl: lessonFilmAddress(view, seconds) })
  })
  return store.table(learnPlans).put({
    LearnPlanID: sampleId(`learning plan ${name}`),
    PlanName: `${name}学习计划`,
    CourseID,
    people,
    Classify: isElective ? COURSE_CLASSIFY.ELECTIVE : COURSE_CLASSIFY.COMPULSORY,
    LearningBeginTime: hasNoDates ? null : daysFromNow(-20),
    LearningEndTime: hasNoDates ? null : daysFromNow(70),
  })
}

function study(store: Store, plan: LearnPlan, { name, lessons: films, state }: CourseText): void {
  const watched = state === 'begun' ? films.slice(0, 1) : state ? films : []
  for (const AccountID of plan.people) {
    for (const [lesson, TotalLearnTime] of watched) {
      const LearnTime = state === 'begun' ? Math.floor(TotalLearnTime / 2) : TotalLearnTime
      const CourseDetailsID = sampleId(`lesson ${name} ${lesson}`)
      saveLessonProgress(
        store,
        AccountID,
        plan,
        { LearnPlanID: plan.LearnPlanID, CourseDetailsID, LearnTime, TotalLearnTime },
        daysFromNow(-3),
      )
    }
  }
}

interface ExamText {
  name: string
  /** The name of the exam's course. */
  course: string
  /** When the exam ends, in days from now. */
  end: number
  limit?: number
  state?: 'begun' | 'finished'
}

const papers: ExamText[] = [
  { name: '高处作业安全考试', course: '高处作业安全防护', end: 30, limit: 10 },
  { name: '混凝土质量随堂测验', course: '混凝土浇筑质量控制', end: 45 },
  { name: '质量管理条例考试', course: '建设工程质量管理条例解读', end: 60, limit: 135, state: 'begun' },
  { name: '新员工安全考试', course: '新员工入职安全教育', end: 20, limit: 30, state: 'finished' },
  { name: '扬尘治理知识考试', course: '绿色施工与扬尘治理', end: -5, limit: 45 },
]

/** Adds the attempts at an exam. In a finished one, each learner has one right answer more than the one before. */
function answer(store: Store, exam: Exam, people: string[], state: ExamText['state']): void {
  const questions = exam.groups.flatMap((group) => group.questions)
  people.forEach((AccountID, place) => {
    const answers = Object.fromEntries(
      questions
        .slice(0, place + 1)
        .map(({ QuestionID, options }) => [
          QuestionID,
          options.filter(({ IsTrue }) => IsTrue).map(({ QuestionOptionID }) => QuestionOptionID),
        ]),
    )
    const isFinished = state === 'finished'
    store.table(examAttempts).put({
      AttemptID: `${AccountID} ${exam.ExamID}`,
      AccountID,
      ExamID: exam.ExamID,
      BeginTime: timeWithDashes(Date.now() - 2 * DAY),
      SubmitTime: isFinished ? timeWithDashes(Date.now() - 2 * DAY + 600_000) : '',
      answers: isFinished ? answers : {},
      Score: isFinished ? calculateExamScore(exam, answers) : 0,
    })
  })
}

const addExam = (store: Store, { name, course, end, limit = 0 }: ExamText, groups = sampleGroups(name)): Exam =>
  store.table(exams).put({
    ExamID: sampleId(`exam ${name}`),
    LearnPlanID: sampleId(`learning plan ${course}`),
    ExamName: name,
    ExamEndTime: daysFromNow(end),
    ExamLimitTime: limit,
    groups,
  })

function addComments(store: Store, course: string, people: string[], texts: string[]): void {
  texts.forEach((Content, place) =>
    store.table(courseComments).put({
      CourseCommentID: sampleId(`comment ${course} ${place}`),
      CourseID: sampleId(`course ${course}`),
      Content,
      AccountID: people[place % people.length]!,
      CreateTime: timeWithDashes(Date.now() - (texts.length - place) * 60_000 - DAY),
    }),
  )
}

export function fill(store: Store): void {
  const people = learnersOf(store).map(({ ID }) => ID)
  store
    .table(schoolSettings)
    .put({ ParameterID: '8ddb653d-4416-4026-9ae0-ca3f7268bdac', Value: JSON.stringify(categories) })
  store
    .table(schoolSettings)
    .put({ ParameterID: '9b0a0f05-d188-47c0-a2b0-cfa3dc34a5af', Value: JSON.stringify(lecturers) })
  for (const text of [...named, ...further]) study(store, addCourse(store, text, people), text)
  for (const text of papers) {
    const exam = addExam(store, text)
    if (text.state) answer(store, exam, people, text.state)
  }
  addComments(store, '混凝土浇筑质量控制', people, ['振捣部分讲得很清楚', '希望增加冬期施工的内容', '案例很贴近现场'])
  // The sample accounts must not see this course and its exam: another account takes them.
  const others = store
    .table(accounts)
    .where({ Mobile: '13900000001' })
    .map(({ ID }) => ID)
  addCourse(store, { name: '区域管理者研修', category: 2, lessons: [['管理者的责任', 60]] }, others)
  addExam(store, { name: '管理者考试', course: '区域管理者研修', end: 30 })
}

export function fillMany(store: Store): void {
  const people = learnersOf(store).map(({ ID }) => ID)
  for (let number = 1; number <= 2000; number++) {
    const name = `专题课程 ${number}`
    addCourse(store, { name, category: number % 4, lessons: [['专题讲解', 60]] }, people)
    addExam(store, { name: `专题考试 ${number}`, course: name, end: 30 + (number % 60), limit: 60 })
  }
  addExam(store, { name: '综合大考', course: '专题课程 1', end: 25, limit: 120 }, longGroups('综合大考', 300))
  addComments(
    store,
    '专题课程 1',
    people,
    Array.from({ length: 20_000 }, (_, number) => `第 ${number + 1} 条学习心得`),
  )
}
