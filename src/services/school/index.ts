export * from './courses'
export * from './exams'
export { type Answer, forgetAnswers, keepAnswer, keptAnswers } from './answers'
export * from './records'
