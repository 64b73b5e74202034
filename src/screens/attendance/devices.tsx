export { Devices as default } from '@/features/staff/attendance/devices/Devices'
