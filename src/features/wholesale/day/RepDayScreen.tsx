/** One rep's day, always today: his round, what he has sold and collected on it, and the goods in his van. */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

import { formatDay } from '@/core/values/days'
import { ModuleTour } from '@/features/onboarding/tours/ModuleTour'
import { NoReps } from '@/features/wholesale/NoReps'
import { RepsGate } from '@/features/wholesale/RepsGate'
import { useRepTeam } from '@/features/wholesale/useReps'
import { useActingRole, useActingUid, useCapabilities } from '@/store/team/capabilities'
import { useCurrentDay } from '@/store/views/currentDay'
import { useSetting } from '@/store/views/settings'
import { useDefaultRep } from '@/store/views/wholesale'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { StatePage } from '@/ui/page/StatePage'
import { Picker } from '@/ui/pickers/Picker'
import { Round } from './Round'
import { shownRep } from './shownRep'

const TITLE = 'يوم المندوب'

/** `asked` is the rep that the link names. */
export function RepDayScreen({ asked }: { asked: string | undefined }) {
  return (
    <RepsGate title={TITLE}>
      <RepDay asked={asked} />
    </RepsGate>
  )
}

/**
 * Settles whose day to show before drawing it. It holds back with a bare titled page twice: while
 * the role is unknown, and while there is no rep to show but the roster may still bring one.
 */
function RepDay({ asked }: { asked: string | undefined }) {
  const { seeReports } = useCapabilities()
  const { roleKnown } = useActingRole()
  const actingUid = useActingUid()
  const ownUid = useDefaultRep()
  const { reps, isWhole } = useRepTeam()
  const today = formatDay(useCurrentDay(), useSetting('dateFormat'))
  const [picked, setPicked] = useState<string>()
  // The one first shown stays, though the roster then brings another before him.
  const [first, setFirst] = useState<string>()
  // Set while rendering, which React allows for a component's own state as long as a condition
  // ends it. Once a uid is held the test fails, so later changes in the roster do not move it.
  if (!first && reps[0]) setFirst(reps[0].uid)
  // Stands below the hooks, which must run in the same order on each render. Going on without the
  // role could choose by the wrong rule, as the right to see reports decides whether the link and
  // the picker count.
  if (!roleKnown) return <StatePage title={TITLE} subtitle={today} />

  const uid = shownRep({ seesReports: seeReports, picked, asked, ownUid, actingUid, first })
  // The uid may come from the link or from the acting user and need not be in the roster, hence
  // the general word in place of a name.
  const name = reps.find((rep) => rep.uid === uid)?.name ?? 'مندوب'
  if (!uid && !isWhole) return <StatePage title={TITLE} subtitle={today} />
  // Applies to those who see reports: with a whole but empty roster and no uid of their own, they
  // are told that there are no reps, even if the link names somebody. A rep without that right
  // still gets his own day when the roster is empty.
  const hasNobody = seeReports && reps.length === 0 && !ownUid && isWhole
  return (
    <Screen>
      <PageHeader back title={TITLE} subtitle={today} />
      {hasNobody || !uid ? (
        <NoReps />
      ) : (
        <Round
          // What is open or typed belongs to the rep who was shown.
          key={uid}
          rep={{ uid, name }}
          choice={
            seeReports &&
            reps.length > 0 && (
              <View style={styles.choice}>
                <Picker
                  label="المندوب"
                  title="يوم أي مندوب؟"
                  flow={false}
                  value={uid}
                  options={reps.map((rep) => ({ value: rep.uid, label: rep.name }))}
                  onChange={setPicked}
                />
              </View>
            )
          }
        />
      )}
      {!hasNobody && uid && <ModuleTour id="repDay" />}
    </Screen>
  )
}

const styles = StyleSheet.create({ choice: { paddingHorizontal: 16, paddingBottom: 14 } })
