/*
 * Walks the user through replacing the present ledger with a backup file. Whether a file is chosen
 * decides the card's face: without one it offers the picker, with one it compares both sides and
 * asks for consent. All state and actions come from useBackup through props, so this code keeps
 * none of its own. Comparison sets the file's summary against live counts from the store and adds
 * Losses when the file lacks collections that would be emptied.
 */
import { StyleSheet, View } from 'react-native'

import { type RestoreLoss, restoreLosses } from '@/core/imports/backup/backupFile'
import { formatCount } from '@/core/values/counted'
import { formatDay, isoDay } from '@/core/values/days'
import { useCollectionCounts, useLedgerCounts } from '@/store/views/lists'
import { useSetting } from '@/store/views/settings'
import { Button } from '@/ui/controls/Button'
import { FlatIcon } from '@/ui/icons/FlatIcon'
import { Card } from '@/ui/page/Card'
import { Muted } from '@/ui/text/Muted'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import type { ChosenBackup } from './chooseBackup'
import { countsText } from './counts'
import type { BackupState } from './useBackup'

/**
 * The page spreads its whole backup state in here, but only these members are used. Errors are
 * absent on purpose of the type: the page shows them in its own card.
 */
type RestoreProps = Pick<BackupState, 'running' | 'chosen' | 'restored' | 'choose' | 'restore' | 'forget'>

/** A file is chosen, seen beside the present books, and only then restored. */
export function Restore({ running, chosen, restored, choose, restore, forget }: RestoreProps) {
  const { c } = useTheme()
  // The restore button is disabled during any action, while cancel is blocked only during a
  // restore, because cancelling discards the very file that is being read. During an export the
  // user may still back out.
  return (
    <Card style={styles.card}>
      <View style={styles.title}>
        <FlatIcon name="shield-check" color={c.accentFg} />
        <Text role="heading" aria-level={2} bold grow>
          استعادة نسخة
        </Text>
      </View>
      <Muted>
        تستبدل كل ما في هذا الحساب بمحتوى الملف. قبل البدء يُطلب منك حفظ نسخة من دفترك الحالي. احتفظ بها لتعود
        إليها إن اخترت ملفًا خاطئًا.
      </Muted>
      {chosen ? (
        <>
          <Comparison {...chosen} />
          <Button
            variant="danger"
            busy={running === 'restore'}
            disabled={running !== undefined}
            onPress={() => restore(chosen)}
          >
            نعم، استعد
          </Button>
          <Button variant="secondary" disabled={running === 'restore'} onPress={forget}>
            إلغاء
          </Button>
        </>
      ) : (
        <Button
          variant="secondary"
          busy={running === 'choose'}
          disabled={running !== undefined}
          icon={<FlatIcon name="import" size={18} color={c.ink} />}
          onPress={choose}
        >
          اختر ملف نسخة
        </Button>
      )}
      {restored && (
        <Text role="status" size={13} tone={c.paid}>
          {restored}
        </Text>
      )}
    </Card>
  )
}

/**
 * Takes the chosen backup spread into props and needs only its summary; the file itself matters to
 * restore and forget.
 */
function Comparison({ summary }: ChosenBackup) {
  const { c } = useTheme()
  // May be missing; the right-hand side then keeps its title and warning with an empty body.
  const present = useLedgerCounts()
  // Counts by collection, wider than the two figures shown in the sides, because a loss can lie in
  // a collection that neither side mentions.
  const counts = useCollectionCounts()
  const dateFormat = useSetting('dateFormat')
  // Sets what the file says it carries against what is here now. An empty list means no warning is
  // drawn below the comparison.
  const losses = restoreLosses(summary.carries, counts)
  return (
    <>
      <View style={[styles.sides, { borderColor: c.rule }]}>
        <Side
          title="الملف"
          body={countsText(summary)}
          detail={`نُسخ في ${formatDay(isoDay(Date.parse(summary.exportedAt)), dateFormat)}`}
        />
        <View style={[styles.hairline, { backgroundColor: c.rule }]} />
        <Side
          title="ما لديك الآن"
          body={present ? countsText(present) : ''}
          detail="سيُستبدل بالكامل"
          tone={c.debt}
        />
      </View>
      {losses.length > 0 && <Losses losses={losses} />}
    </>
  )
}

/**
 * The tone colours the detail line alone. The present books pass the debt colour there, the file
 * passes none.
 */
type SideProps = { title: string; body: string; detail: string; tone?: string }

function Side({ title, body, detail, tone }: SideProps) {
  return (
    <View style={styles.side}>
      <Muted size={12}>{title}</Muted>
      <Text bold size={14}>
        {body}
      </Text>
      <Muted size={12} tone={tone}>
        {detail}
      </Muted>
    </View>
  )
}

/**
 * Expects at least one loss, since the heading and footnote are drawn regardless; the caller
 * checks the length. Each collection may appear once, as it serves as the key of its row.
 */
function Losses({ losses }: { losses: readonly RestoreLoss[] }) {
  const { c } = useTheme()
  return (
    <View style={[styles.losses, { backgroundColor: c.debtSoft }]}>
      <Text bold size={13.5} tone={c.debt}>
        هذا الملف لا يحمل ما يلي، وسيُحذف نهائيًا
      </Text>
      {losses.map(({ collection, label, rows }) => (
        <View key={collection} style={styles.title}>
          <Text grow size={13}>
            {label}
          </Text>
          <Num bold size={13} tone={c.debt}>
            {formatCount(rows)}
          </Num>
        </View>
      ))}
      <Muted size={12}>الملف من إصدار أقدم من التطبيق. تُحفظ نسخة من دفترك الحالي قبل الاستعادة.</Muted>
    </View>
  )
}

/**
 * The hairline sets a width but no height: it stretches to the height of its row, which holds as
 * long as sides does not set alignItems.
 */
const styles = StyleSheet.create({
  card: { gap: 10, marginTop: 12 },
  title: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  sides: { flexDirection: 'row', borderWidth: StyleSheet.hairlineWidth, borderRadius: 12 },
  side: { flex: 1, gap: 2, padding: 12 },
  hairline: { width: StyleSheet.hairlineWidth },
  losses: { gap: 6, padding: 12, borderRadius: 12 },
})
