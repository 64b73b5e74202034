/*
 * Collects a name, visit days and a rep for a route, and stores them as a new record. The typed
 * values sit together in `fields`, which the controls change through `type`, one property at a
 * time. Pressing the button runs `create`: the save comes first, since it yields the id, and only
 * then does the page give way to the stored route.
 */
import { router } from 'expo-router'
import { StyleSheet } from 'react-native'

import { saveRoute } from '@/books/wholesale/routes'
import { NO_ROWS } from '@/core/records/lists'
import { ROUTE_NAME_MAX } from '@/core/wholesale/reps'
import { useReps } from '@/features/wholesale/useReps'
import { Button } from '@/ui/controls/Button'
import { Field } from '@/ui/forms/Field'
import { FormBar } from '@/ui/forms/FormBar'
import { Input } from '@/ui/forms/Input'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { useSubmit } from '@/ui/forms/useSubmit'
import { useTypedFields } from '@/ui/forms/useTypedFields'
import { FormScroll } from '@/ui/keyboard/FormScroll'
import { refusalText } from '@/ui/notices/refusals'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { useLeaveQuestion } from '@/ui/page/useLeaveQuestion'
import { Picker } from '@/ui/pickers/Picker'
import { Muted } from '@/ui/text/Muted'
import { DaysField } from './DaysField'
import { NO_REP, repOptions } from './repOptions'

/**
 * The rep is held as a bare uid, with `NO_REP.value` for none; the rep himself is looked up at the
 * time of saving.
 */
type RouteFields = { readonly name: string; readonly days: readonly number[]; readonly repUid: string }

/** Its customers are added in the editor, which takes the place of this form. */
export function NewRoute() {
  const reps = useReps()
  const { fields, type, isTyped } = useTypedFields<RouteFields>(
    () => ({ name: '', days: NO_ROWS, repUid: NO_REP.value }),
    'route',
  )
  const { name, days, repUid } = fields
  // A failed save becomes text in `error`, which the note above the button shows.
  const { isBusy, error, submit } = useSubmit((failure) =>
    refusalText(failure, 'تعذّر إنشاء الخط. حاول مجددًا.'),
  )
  const letGo = useLeaveQuestion(isTyped)

  const create = () =>
    submit(async () => {
      // With `NO_REP` chosen, no uid matches, so `rep` goes in as undefined. If the save rejects,
      // the next line is skipped and the form stays open.
      const id = await saveRoute({ name, days, rep: reps.find(({ uid }) => uid === repUid) })
      // Replaces the page rather than pushing one, so that going back doesn't land on the filled
      // form, where another press would create a second route.
      letGo(() => router.replace({ pathname: '/routes/[id]', params: { id } }))
    })

  return (
    <Screen>
      <PageHeader back title="خط جديد" />
      <FormScroll
        contentContainerStyle={styles.form}
        footer={
          <FormBar>
            <RefusalNote text={error} />
            <Button busy={isBusy} disabled={!name.trim() || days.length === 0} onPress={create}>
              أنشئ الخط
            </Button>
          </FormBar>
        }
      >
        <Field label="اسم الخط">
          <Input
            placeholder="مثل: خط الثلاثاء"
            maxLength={ROUTE_NAME_MAX}
            value={name}
            onChangeText={(text) => type({ name: text })}
          />
        </Field>
        <DaysField days={days} onChange={(picked) => type({ days: picked })} />
        <Picker
          label="المندوب"
          value={repUid}
          options={repOptions(reps)}
          onChange={(uid) => type({ repUid: uid })}
        />
        <Muted size={12.5}>بعد إنشاء الخط تضيف إليه الزبائن بترتيب الزيارة.</Muted>
      </FormScroll>
    </Screen>
  )
}

const styles = StyleSheet.create({ form: { padding: 16, paddingTop: 4, gap: 16 } })
