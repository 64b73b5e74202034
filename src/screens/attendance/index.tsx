export { AttendanceBoard as default } from '@/features/staff/attendance/board/AttendanceBoard'
