/** The manager's view of his reps: what each sold today, the cash that he holds, and the reports of all. */
import { useState } from 'react'
import { StyleSheet } from 'react-native'

import type { SalesRep } from '@/core/wholesale/reps'
import { ModuleTour } from '@/features/onboarding/tours/ModuleTour'
import { NoReps } from '@/features/wholesale/NoReps'
import { RepsGate } from '@/features/wholesale/RepsGate'
import { useRepTeam } from '@/features/wholesale/useReps'
import { useCapabilities } from '@/store/team/capabilities'
import { ColumnScroll } from '@/ui/page/ColumnScroll'
import { LoadingCard } from '@/ui/page/LoadingCard'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { TourAnchor } from '@/ui/page/tourSlots'
import { HandoverSheet } from './HandoverSheet'
import { RepCard } from './RepCard'
import { Reports } from './Reports'

/**
 * Given to the gate as well as to the page header, so the title reads the same whichever of them
 * shows it.
 */
const TITLE = 'المندوبون'
const SUBTITLE = 'اليوم، وتسليم النقدية، والتقارير'

export function Reps() {
  return (
    <RepsGate title={TITLE} subtitle={SUBTITLE}>
      <Team />
    </RepsGate>
  )
}

/**
 * Lists the reps' cards with the reports under them, and owns the one handover sheet that all the
 * cards share.
 */
function Team() {
  // isWhole tells an empty team from one that is not all there yet: with no reps, the first shows
  // NoReps and the second a loading card.
  const { reps, isWhole } = useRepTeam()
  const { managePayments, sell, seeReports } = useCapabilities()
  // The rep whose cash is being received. Setting him opens the sheet, and undefined closes it.
  const [payer, setPayer] = useState<SalesRep>()
  // All three capabilities are needed. If one is missing, receive is undefined, so the cards get
  // no onReceive and show no way to take cash.
  const receive = managePayments && sell && seeReports ? setPayer : undefined
  // The first card has a fixed anchor id that a tour can point at without knowing the rep; the
  // others carry their uid, which keeps the ids distinct.
  return (
    <Screen>
      <PageHeader back title={TITLE} subtitle={SUBTITLE} />
      <ColumnScroll underHeader>
        {reps.length === 0 && (isWhole ? <NoReps /> : <LoadingCard style={styles.card} />)}
        {reps.map((rep, place) => (
          <TourAnchor
            key={rep.uid}
            id={place === 0 ? 'reps.card' : `reps.card.${rep.uid}`}
            style={styles.card}
          >
            <RepCard rep={rep} isFirst={place === 0} onReceive={receive && (() => receive(rep))} />
          </TourAnchor>
        ))}
        <TourAnchor id="reps.tabs">
          <Reports reps={reps} />
        </TourAnchor>
      </ColumnScroll>
      <HandoverSheet rep={payer} onClose={() => setPayer(undefined)} />
      <ModuleTour id="reps" />
    </Screen>
  )
}

const styles = StyleSheet.create({ card: { marginBottom: 14 } })
