/*
 * Gathers the faults between a project's hold records and its invoices into one warning box, and
 * draws nothing when there are none. Each kind leads to its own remedy: an excess release is only
 * described, a mismatch opens its invoice, and a row without a document can be deleted on the
 * spot. The faults are read from the store, so nothing here keeps a list of its own that would
 * need updating after a deletion.
 */
import { router } from 'expo-router'
import { Pressable, StyleSheet, View } from 'react-native'

import { removeHold } from '@/books/projects/holds'
import { HOLD_KIND_LABEL, type ProjectHold } from '@/core/projects/contract/holds'
import type { Project } from '@/core/projects/project'
import { formatDayShort } from '@/core/values/days'
import { OrphanRow } from '@/features/projects/OrphanRow'
import { useMayManageContracts } from '@/features/projects/useMayManageContracts'
import { useFirstLoadActive } from '@/store/sync/progress'
import { useHoldFaults } from '@/store/views/holds'
import { useMoneyText } from '@/store/views/moneyText'
import { useWords } from '@/store/views/settings'
import { alertRefusal } from '@/ui/notices/refusals'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { radius, TOUCH_TARGET } from '@/ui/theme/tokens'

/**
 * Claims that hold back something else than is recorded, rows that count for nothing since their document is gone, and
 * a release for which nothing is held: its claim was deleted since, or two phones without a line asked for the same.
 */
export function HoldNotices({ project }: { project: Project }) {
  // All the hooks come before the two early returns, so that they run in the same order on each
  // render.
  const { c } = useTheme()
  const { customer } = useWords()
  const written = useMoneyText()
  const faults = useHoldFaults(project.id)
  // While the books still arrive on this device, the documents may only not be here yet.
  const isArriving = useFirstLoadActive()
  // Both conditions hide the box: faults not there yet, and a first load still running, in which a
  // row could look like an orphan merely because its invoice comes later.
  if (!faults || isArriving) return null
  const { drifts, orphans, overReleased } = faults
  // Two counts and a sum of money are added only to test for zero; the total itself means nothing.
  // One drift with no orphans and no excess gives 1, so the box is drawn.
  if (drifts.length + orphans.length + overReleased === 0) return null
  return (
    <View style={[styles.box, { backgroundColor: c.warnSoft }]}>
      {overReleased > 0 && (
        <Text size={13} tone={c.inkSoft}>
          {`فواتير استلام المبلغ المحجوز أكثر مما حُجز في المستخلصات بـ ${written(overReleased)}، وهي محسوبة على ال${customer}. احذف الفاتورة الزائدة.`}
        </Text>
      )}
      {drifts.map(({ invoiceId, number, onInvoice, recorded }) => (
        <Pressable
          key={invoiceId}
          role="link"
          onPress={() => router.push({ pathname: '/invoice/[id]', params: { id: invoiceId } })}
          style={({ pressed }) => [styles.drift, pressed && styles.pressed]}
        >
          <Text size={13} tone={c.inkSoft}>
            {`المبلغ المحجوز في هذه الفاتورة لا يطابق سجله: فاتورة #${number} تخصم ${written(onInvoice)} والسجل ${written(recorded)}. عدّل الفاتورة ليتطابقا.`}
          </Text>
        </Pressable>
      ))}
      {orphans.length > 0 && (
        <>
          <Text bold size={14} tone={c.warn}>
            سجل غير مكتمل
          </Text>
          <Text size={13} tone={c.inkSoft}>
            {`سطور لم تُحفظ فاتورتها أو حُذفت، فلا تُحسب في شيء على حساب ال${customer}. إن استُعيدت الفاتورة من سلة المحذوفات عاد السطر معها.`}
          </Text>
          {orphans.map((hold) => (
            <Orphan key={hold.id} hold={hold} />
          ))}
        </>
      )}
    </View>
  )
}

/**
 * One record whose document is gone, with its kind, amount and day as its label. Without the right
 * to manage contracts the row is still shown, but gets no handler for removal.
 */
function Orphan({ hold: { id, kind, amount, date } }: { hold: ProjectHold }) {
  const written = useMoneyText()
  const mayManage = useMayManageContracts()
  // The row has no place for an error text, so a failed deletion is caught here and shown as an
  // alert instead of being left as an unhandled rejection.
  const remove = () => removeHold(id).catch((error) => alertRefusal(error, 'تعذّر الحذف'))
  return (
    <OrphanRow
      label={`${HOLD_KIND_LABEL[kind]} · ${written(amount)} · ${formatDayShort(date)}`}
      action="احذف السطر"
      onRemove={mayManage ? remove : undefined}
    />
  )
}

/**
 * `drift` has a minimum height because the whole line is a link and must be large enough to tap,
 * even when its text is short.
 */
const styles = StyleSheet.create({
  box: { gap: 8, padding: 14, borderRadius: radius },
  drift: { justifyContent: 'center', minHeight: TOUCH_TARGET },
  pressed: { opacity: 0.6 },
})
