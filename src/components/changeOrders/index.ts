export { default as NoticeDetail } from './NoticeDetail.vue'
export { default as NoticeForm } from './NoticeForm.vue'
