export { Team as default } from '@/features/team/Team'
