/** The user's own money at a glance: what is left of the month, what he owns, and where the month's money went. */
import { type IsoDay, monthOf } from '@/core/values/days'
import { usePersonalBooks } from '@/store/views/personal'
import { Loading } from '@/ui/page/Loading'
import { AccountsStrip } from './AccountsStrip'
import { DueBills } from './DueBills'
import { MonthCard } from './MonthCard'
import { QuickRecords } from './QuickRecords'
import { SpaceTiles } from './SpaceTiles'
import { Spending } from './Spending'
import { useSeeds } from './useSeeds'
import { WorthCard } from './WorthCard'

export function PersonalHome({ today }: { today: IsoDay }) {
  useSeeds()
  if (!usePersonalBooks()) return <Loading />
  const month = monthOf(today)
  return (
    <>
      <MonthCard month={month} />
      <QuickRecords />
      <WorthCard />
      <AccountsStrip />
      <SpaceTiles />
      <DueBills />
      <Spending month={month} />
    </>
  )
}
