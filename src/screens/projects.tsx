export { Projects as default } from '@/features/projects/list/Projects'
