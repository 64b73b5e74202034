import { Devices } from '@/features/repairs/devices/Devices'

export default function DevicesRoute() {
  return <Devices />
}
