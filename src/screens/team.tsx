export { Team as default } from '@/features/account/team/Team'
