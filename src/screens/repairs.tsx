export { Repairs as default } from '@/features/repairs/board/Repairs'
