export { AttendanceSettings as default } from '@/features/staff/attendance/settings/AttendanceSettings'
