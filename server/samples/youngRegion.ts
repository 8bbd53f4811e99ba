export { addRegionWithNewProject as fill } from '../company/company'
