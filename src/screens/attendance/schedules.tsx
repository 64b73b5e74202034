export { Schedules as default } from '@/features/staff/attendance/schedules/Schedules'
