/** The page of one rep: his figures, his stops and his van. */
import { router } from 'expo-router'
import { type ReactNode, useState } from 'react'
import { StyleSheet, View } from 'react-native'

import type { RepStop } from '@/core/wholesale/repActivity'
import type { SalesRep } from '@/core/wholesale/reps'
import { useCapabilities } from '@/store/team/capabilities'
import { type RepDay, useRepDay } from '@/store/views/wholesale'
import { LoadingCard } from '@/ui/page/LoadingCard'
import { PanelEmpty } from '@/ui/panels/Panel'
import { PanelStack, type StackedPanel } from '@/ui/panels/PanelStack'
import { DayFigures } from './DayFigures'
import { StopRow } from './StopRow'
import { StopSheet } from './StopSheet'
import { useVanPanel } from './useVanPanel'

type RoundProps = {
  rep: SalesRep
  /** The way to another rep's day. */
  choice: ReactNode
}

/**
 * Puts together three things that load apart: the day, the van and the stop that is open. The
 * van's hook gives back a panel, which may be missing, and a sheet, which is drawn beside the
 * stack.
 */
export function Round({ rep, choice }: RoundProps) {
  const day = useRepDay(rep.uid)
  const van = useVanPanel(rep)
  // Holds the stop that was tapped, and its absence is what keeps the sheet closed.
  const [open, setOpen] = useState<RepStop>()
  // The choice of rep stays on the page while the day loads, so one can move on to another rep
  // without waiting. This return comes after the hooks, whose order must not change between
  // renders.
  if (!day) {
    return (
      <>
        {choice}
        <LoadingCard style={styles.inset} />
      </>
    )
  }
  return (
    <>
      <PanelStack
        panels={[stopsPanel(day, setOpen), ...(van.panel ? [van.panel] : [])]}
        head={
          <View>
            {choice}
            <View style={styles.inset}>
              <DayFigures day={day} />
            </View>
          </View>
        }
      />
      <StopSheet stop={open} onClose={() => setOpen(undefined)} />
      {van.sheet}
    </>
  )
}

/**
 * Turns the day into a panel with a row for each stop. Several routes on one day make a single
 * panel, with their names joined in the hint. With no stops, the notice takes the place of the
 * heading, under the same key and tour id.
 */
function stopsPanel({ routes, stops }: RepDay, onOpen: (stop: RepStop) => void): StackedPanel {
  const shared = { key: 'stops', tourId: 'repDay.stops' }
  if (stops.length === 0) return { ...shared, head: <NoRound />, rows: [] }
  return {
    ...shared,
    head: {
      title: 'خط اليوم',
      icon: 'delivery',
      count: stops.length,
      hint: routes.map(({ name }) => name).join('، '),
    },
    rows: stops.map((stop, place) => ({
      key: stop.customer.id,
      // The index starts at 0 and the badge counts from 1, so the first stop is given place 1.
      draw: () => <StopRow stop={stop} place={place + 1} onPress={() => onOpen(stop)} />,
    })),
  }
}

/**
 * The advice follows the right to manage settings: those who have it are told to give the rep a
 * route and get the label of the way there, others learn who can do it.
 */
function NoRound() {
  const { manageSettings } = useCapabilities()
  return (
    <PanelEmpty
      title="لا يوجد خط لهذا اليوم"
      body={
        manageSettings
          ? 'أعطِ المندوب خطًا يُزار في هذا اليوم من «خطوط التوزيع».'
          : 'يحدّد الخطوط وأيامها المدير أو من يملك صلاحية الإعدادات.'
      }
      action={manageSettings ? 'خطوط التوزيع' : undefined}
      onAction={() => router.push('/routes')}
    />
  )
}

const styles = StyleSheet.create({ inset: { marginHorizontal: 16, marginBottom: 14 } })
