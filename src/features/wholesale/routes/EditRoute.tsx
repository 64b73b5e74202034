/** A stored route: whatever is changed here is saved at once. */
import { useState } from 'react'
import { StyleSheet } from 'react-native'

import { addToRoute, deleteRoute, saveRoute } from '@/books/wholesale/routes'
import type { CustomerRecord } from '@/core/parties/parties'
import { NO_ROWS } from '@/core/records/lists'
import { cleanText } from '@/core/records/record'
import { daysWords, ROUTE_NAME_MAX, type SalesRoute } from '@/core/wholesale/reps'
import { NameSheet } from '@/features/wholesale/NameSheet'
import { useReps } from '@/features/wholesale/useReps'
import { showAlert } from '@/platform/device/alerts'
import { useCustomers } from '@/store/views/lists'
import { Button } from '@/ui/controls/Button'
import { alertRefusal } from '@/ui/notices/refusals'
import { ColumnScroll } from '@/ui/page/ColumnScroll'
import { goBack } from '@/ui/page/goBack'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { MultiPickSheet } from '@/ui/pickers/MultiPickSheet'
import { Picker } from '@/ui/pickers/Picker'
import { Group, Section } from '@/ui/settings/Group'
import { Row, Stacked } from '@/ui/settings/rows'
import { DAYS, DaysSheet } from './DaysSheet'
import { NO_REP, repOptions } from './repOptions'
import { Stops } from './Stops'

/**
 * Both the button and the title of the sheet that it opens.
 */
const ADD = 'أضف زبائن إلى الخط'

/**
 * One value for all sheets, so two can never be open at once; undefined means none is.
 */
type Sheet = 'name' | 'days' | 'customers'

/** A failure is told in an alert: what was to change shows again as it is. */
const write = (work: Promise<unknown>) => void work.catch((failure) => alertRefusal(failure))

/**
 * Keeps no draft of the route. Each value on the screen is read from the prop and each edit goes
 * straight to a save, so a refused change leaves the old value showing. The only state is which
 * sheet is open.
 */
export function EditRoute({ route }: { route: SalesRoute }) {
  // A route without a rep takes the value of NO_REP, so the picker and the comparison in giveTo
  // have a plain value to work with.
  const { id, name, days, repUid = NO_REP.value } = route
  const [sheet, setSheet] = useState<Sheet>()
  const close = () => setSheet(undefined)
  const reps = repOptions(useReps(), route)

  // The picker reports only a uid, so the rep's name, which is saved beside it, is looked up among
  // the options.
  const giveTo = (uid: string) => {
    const rep = reps.find(({ value }) => value === uid)
    // Picking the rep who already has the route writes nothing, and neither does a uid that is not
    // among the options.
    if (uid === repUid || !rep) return
    // Taking the route from its rep sends an explicit null. The saves of the name and of the days
    // leave rep out altogether, so the two cases stay apart.
    write(saveRoute({ id, name, days, rep: uid ? { uid, name: rep.label } : null }))
  }

  // The sheets for the name and the customers get the promise of their save back and can wait for
  // it. The rep, the days and the deletion go through write, which reports a failure in an alert.
  return (
    <Screen>
      <PageHeader back title={name} subtitle={daysWords(days)} />
      <ColumnScroll underHeader>
        <Section>الخط</Section>
        <Group>
          <Row label="اسم الخط" value={name} onPress={() => setSheet('name')} />
          <Row divided label={DAYS} value={daysWords(days)} onPress={() => setSheet('days')} />
          <Stacked divided label="المندوب">
            <Picker title="المندوب" flow={false} value={repUid} options={reps} onChange={giveTo} />
          </Stacked>
        </Group>
        <Section>ترتيب الزيارة</Section>
        <Stops route={route} write={write} />
        <Button variant="secondary" onPress={() => setSheet('customers')} style={styles.add}>
          {ADD}
        </Button>
        <Group>
          <Row label="احذف الخط" icon="trash-bin-trash" tone="danger" onPress={() => askToDelete(route)} />
        </Group>
      </ColumnScroll>
      <NameSheet
        visible={sheet === 'name'}
        title="اسم الخط"
        name={name}
        maxLength={ROUTE_NAME_MAX}
        onSave={(typed) => saveRoute({ id, name: typed, days })}
        onClose={close}
      />
      <DaysSheet
        visible={sheet === 'days'}
        days={days}
        onDone={(chosen) => {
          // The sheet closes without waiting for the save. If that is refused, the alert comes up
          // over the screen, which still shows the old days.
          close()
          write(saveRoute({ id, name, days: chosen }))
        }}
        onClose={close}
      />
      {sheet === 'customers' && <CustomersToAdd route={route} onClose={close} />}
    </Screen>
  )
}

/**
 * Mounted only while its sheet is open, so each opening starts anew, with the customers who are
 * not on the route at that time.
 */
function CustomersToAdd({ route, onClose }: { route: SalesRoute; onClose: () => void }) {
  const customers = useCustomers() ?? NO_ROWS
  // A set, so that checking every customer does not search the whole route each time.
  const onRoute = new Set(route.customerIds)
  const options = customers.filter(({ id }) => !onRoute.has(id)).map(optionOf)
  return (
    <MultiPickSheet
      title={ADD}
      options={options}
      empty="كل الزبائن على هذا الخط."
      confirm={(count) => (count > 0 ? `أضف ${count} إلى الخط` : 'اختر الزبائن')}
      onSave={(ids) => addToRoute(route.id, ids)}
      onClose={onClose}
    />
  )
}

function optionOf({ id, name, group, phone }: CustomerRecord) {
  // A group or phone that cleans to nothing becomes an empty array, which flatMap drops. A
  // customer with both reads "group · phone"; one with only a phone gets the phone without a stray
  // dot.
  const detail = [group, phone].flatMap((text) => cleanText(text) ?? []).join(' · ')
  // With neither of them the joined text is empty and is passed as undefined, meaning no detail at
  // all.
  return { value: id, label: name, detail: detail || undefined }
}

/**
 * Only asks. The cancel button has no handler, so nothing is written unless the destructive one is
 * pressed.
 */
function askToDelete({ id, name }: SalesRoute): void {
  showAlert({
    title: `حذف «${name}»؟`,
    message: 'يبقى الزبائن ومستنداتهم كما هي، ويُحذف الخط وترتيبه فقط.',
    buttons: [
      { text: 'إلغاء', style: 'cancel' },
      {
        text: 'احذف',
        style: 'destructive',
        // Leaving waits for the deletion, because until then the route still exists. Both steps
        // are one chain, so a refusal skips goBack and reaches the alert in write, with the route
        // still on the screen.
        onPress: () => write(deleteRoute(id).then(() => goBack('/routes'))),
      },
    ],
  })
}

const styles = StyleSheet.create({ add: { marginTop: 12, marginBottom: 32 } })
