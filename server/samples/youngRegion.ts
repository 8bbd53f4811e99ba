export { addYoungRegion as fill } from '../company/company'
