/** Pages and components know it from here; services, too, let their user wait. */
export { askWhileWaiting, forOneTap, whileWaiting, whileWanted } from '@/native/waiting'
