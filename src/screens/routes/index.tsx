export { Routes as default } from '@/features/wholesale/routes/Routes'
