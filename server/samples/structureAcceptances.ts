export { addPassedAcceptances as fill } from './parts/passedAcceptances'
