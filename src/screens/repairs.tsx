import { Repairs } from '@/features/repairs/board/Repairs'

export default function RepairsRoute() {
  return <Repairs />
}
