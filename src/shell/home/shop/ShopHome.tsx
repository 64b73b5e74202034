/*
 * Stacks the panels of the shop's home in a fixed order and feeds the hero card. `ShopHome` passes
 * the day on to those panels that reckon with due dates, and the member's capabilities to the
 * quick actions. `TodayCard` gathers the figures from the store and decides which of them this
 * member may see and open.
 */
import { router } from 'expo-router'

import type { IsoDay } from '@/core/values/days'
import { MembershipsHomePanel } from '@/features/memberships/MembershipsHomePanel'
import { ExpiryNotice } from '@/features/stock/expiry/ExpiryNotice'
import { RepHomeCard } from '@/features/wholesale/RepHomeCard'
import { DueChequesPanel } from '@/shell/home/DueChequesPanel'
import { DueRunsPanel } from '@/shell/home/DueRunsPanel'
import { LatestInvoicesPanel } from '@/shell/home/LatestInvoicesPanel'
import { OnTheWayRows } from '@/shell/home/OnTheWayRows'
import { openDebts } from '@/shell/home/openDebts'
import { ProjectsPanel } from '@/shell/home/ProjectsPanel'
import { useCapabilities } from '@/store/team/capabilities'
import { useDayFigures, useOwedByCustomers, useWeekSales } from '@/store/views/home'
import { useSetting, useWords } from '@/store/views/settings'
import { TourAnchor } from '@/ui/page/tourSlots'
import { DebtorsPanel } from './DebtorsPanel'
import { HeroCard } from './HeroCard'
import { profitStat } from './heroFigures'
import { QuickActions } from './QuickActions'

/** The home of a business that sells all day: today's figures first, then what is owed and what falls due. */
export function ShopHome({ today }: { today: IsoDay }) {
  const can = useCapabilities()
  return (
    <>
      <TourAnchor id="home.hero">
        <TodayCard />
      </TourAnchor>
      <QuickActions can={can} />
      <RepHomeCard />
      <OnTheWayRows />
      <ProjectsPanel />
      <MembershipsHomePanel />
      <ExpiryNotice />
      <DueChequesPanel today={today} />
      <DueRunsPanel today={today} />
      <DebtorsPanel today={today} />
      <LatestInvoicesPanel />
    </>
  )
}

/**
 * Reads its figures in a component of its own, so a change in the day's sales redraws the card
 * without running `ShopHome` again.
 */
function TodayCard() {
  const { seeCost, seeReports, manageExpenses, recordExpenses } = useCapabilities()
  const day = useDayFigures()
  // Seeing the figure and opening its page are separate rights: this one needs reports or managing
  // expenses, while the press handler below needs `recordExpenses`. Nothing paid out, or a day
  // still loading, hides the figure, because 0 and undefined are both falsy.
  const showsPaidOut = (seeReports || manageExpenses) && Boolean(day?.paidOut)
  return (
    <HeroCard
      sales={day?.sales}
      takings={day?.takings}
      outstanding={useOwedByCustomers()}
      owedLabel={`لك عند ${useWords().customers}`}
      profit={seeCost && day ? profitStat(day) : undefined}
      expenses={showsPaidOut ? day?.paidOut : undefined}
      week={useWeekSales()}
      decimals={useSetting('decimals')}
      onPress={() => router.navigate('/invoices')}
      onPressProfit={seeReports && day?.awaitsCosts ? () => router.push('/reports-costs') : undefined}
      onPressDebt={openDebts}
      onPressExpenses={recordExpenses ? () => router.push('/expenses') : undefined}
    />
  )
}
