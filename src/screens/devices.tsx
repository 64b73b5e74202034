export { Devices as default } from '@/features/repairs/devices/Devices'
