/*
 * Shows the settings page for the start of the books and for their closing, behind the permission
 * to manage settings. Opening calls useOpening once and shares its state between the date and the
 * amounts, so both write through the same hook and see the same refusals. CloseBooks stands beside
 * it and takes nothing from it.
 */
import { useState } from 'react'
import { StyleSheet } from 'react-native'

import { formatDay, isoDay } from '@/core/values/days'
import { SettingsPage } from '@/features/settings/SettingsPage'
import { useSetting } from '@/store/views/settings'
import { Gated } from '@/ui/page/Gated'
import { DayPicker } from '@/ui/pickers/DayPicker'
import { Group, Section } from '@/ui/settings/Group'
import { Row } from '@/ui/settings/rows'
import { Muted } from '@/ui/text/Muted'
import { CloseBooks } from './CloseBooks'
import { OpeningAmounts } from './OpeningAmounts'
import { useOpening } from './useOpening'

const TITLE = 'بداية الدفاتر وإقفالها'

/** The day on which the books begin and what there was on it, and the day through which they are closed. */
export function OpeningBalancesScreen() {
  return (
    <Gated
      can="manageSettings"
      title={TITLE}
      locked={{
        icon: 'lock',
        title: 'هذه لصاحب النشاط',
        body: 'بداية الدفاتر وإقفالها تغيّر الدفاتر كلها، فهي ليست ضمن صلاحياتك.',
      }}
    >
      <SettingsPage title={TITLE} subtitle="الأرصدة الافتتاحية، وحتى أي تاريخ أُقفلت الفترة">
        <Opening />
        <CloseBooks />
      </SettingsPage>
    </Gated>
  )
}

function Opening() {
  // The count of refusals in this state is the key of OpeningAmounts. When a save is refused the
  // count rises, React mounts the fields afresh, and the sum falls back to the stored figures
  // along with them.
  const state = useOpening()
  const dateFormat = useSetting('dateFormat')
  const [isPicking, setPicking] = useState(false)
  // Today stands in where no date is stored. It is just shown: nothing is written until a day is
  // picked.
  const date = state.opening?.date || isoDay()
  return (
    <>
      <Section>التاريخ</Section>
      <Group>
        <Row
          icon="calendar-date"
          label="يوم بدء الدفاتر"
          value={formatDay(date, dateFormat)}
          onPress={() => setPicking(true)}
        />
      </Group>
      <Section>الأرصدة</Section>
      <OpeningAmounts key={state.refusals} {...state} />
      <Muted size={12} style={styles.note}>
        يُسجَّل الطرف الآخر في حقوق الملكية، لأن مالًا كان معك أصلًا ليس ربحًا. اتركها فارغة إذا بدأت من الصفر فعلًا.
      </Muted>
      <DayPicker
        visible={isPicking}
        title="يوم بدء الدفاتر"
        flow={false}
        value={date}
        onClose={() => setPicking(false)}
        onPick={(day) => {
          // The save is not awaited, so the picker closes at once, whatever comes of it. A refusal
          // shows through the state of useOpening.
          state.setDate(day)
          setPicking(false)
        }}
      />
    </>
  )
}

const styles = StyleSheet.create({ note: { marginTop: 8, paddingHorizontal: 2 } })
