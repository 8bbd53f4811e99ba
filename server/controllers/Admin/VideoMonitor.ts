export { GetPage } from './Engineering/YSVideoMonitor'
