/*
 * Draws one cheque of the register as a card: a row with mark, name, particulars and amount, then
 * a bar of actions below it. What may be done with the cheque is settled outside and arrives in
 * `actions`, so a missing `clear` or an empty `more` just leaves that control out. The attachments
 * button depends on neither and stays on a cheque that has ended. Particulars writes the smaller
 * line under the name and judges lateness by the `today` that is handed in.
 */
import { StyleSheet, View } from 'react-native'
import {
  CHEQUE_STATUS_LABEL,
  type Cheque,
  chequeStatusTone,
  isOpenCheque,
  isOverdueCheque,
} from '@/core/money/cheques'
import { docRef } from '@/core/records/attachment'
import type { IsoDay } from '@/core/values/days'
import { formatMoney } from '@/core/values/money'
import { AttachmentsButton } from '@/features/attachments/AttachmentsButton'
import { TakenAlreadyHint } from '@/features/parties/OpenCheques'
import { useSetting } from '@/store/views/settings'
import { Button } from '@/ui/controls/Button'
import { Chip } from '@/ui/controls/Chip'
import { LineIcon } from '@/ui/icons/LineIcon'
import { Card } from '@/ui/page/Card'
import { MoreMenu } from '@/ui/rows/menu'
import { RecordRow } from '@/ui/rows/RecordRow'
import { Day } from '@/ui/text/Day'
import { Muted } from '@/ui/text/Muted'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { toneColors } from '@/ui/theme/tones'
import type { ChequeActions } from './useRegisterActions'

type ChequeRowProps = { cheque: Cheque; today: IsoDay; actions: ChequeActions }

/**
 * Keyed by the kind of the cheque. The tone feeds `toneColors`, so a new kind needs an entry here
 * before ChequeRow can draw it.
 */
const LOOKS = {
  received: { icon: 'inward', tone: 'paid' },
  issued: { icon: 'outward', tone: 'debt' },
} as const

export function ChequeRow({ cheque, today, actions: { clear, more, record } }: ChequeRowProps) {
  const { c } = useTheme()
  const decimals = useSetting('decimals')
  const { icon, tone } = LOOKS[cheque.kind]
  // `bg` fills the round mark, while `fg` colours both its icon and the amount, so the two agree
  // on which way the money goes.
  const { bg, fg } = toneColors(c, tone)
  return (
    <Card role="group" aria-label={`صك ${cheque.partyName}`} style={styles.card}>
      <RecordRow id={cheque.id} record={record} background={c.card} style={styles.row}>
        <View style={[styles.mark, { backgroundColor: bg }]}>
          <LineIcon name={icon} stroke={2.4} color={fg} />
        </View>
        <View style={styles.rest}>
          <Text bold numberOfLines={1}>
            {cheque.partyName}
          </Text>
          <Particulars cheque={cheque} today={today} />
        </View>
        <View style={styles.end}>
          <Num bold size={16} tone={fg}>
            {formatMoney(cheque.amount, decimals)}
          </Num>
          <Chip tone={chequeStatusTone(cheque.status)}>{CHEQUE_STATUS_LABEL[cheque.status]}</Chip>
        </View>
      </RecordRow>
      {isOpenCheque(cheque) && (
        <View style={styles.note}>
          <TakenAlreadyHint cheque={cheque} />
        </View>
      )}
      <View style={styles.bar}>
        <AttachmentsButton recordRef={docRef('cheque', cheque.id)} />
        {clear && (
          <Button variant="secondary" onPress={clear.onPress} style={styles.rest}>
            {clear.label}
          </Button>
        )}
        {more.length > 0 && (
          <MoreMenu
            label="خيارات الصك"
            items={more.map((action) => ({ ...action, danger: action.destructive }))}
          />
        )}
      </View>
    </Card>
  )
}

/** Where the line is too long, the words go down together with their day. */
const unbroken = (words: string) => words.replaceAll(' ', '\u00A0')

/**
 * The words before the day change with lateness: "late since" for an overdue cheque, "due on"
 * otherwise. Both end in a space, which `unbroken` turns into a non-breaking one; without that
 * trailing space the words would touch the day.
 */
function Particulars({ cheque, today }: Omit<ChequeRowProps, 'actions'>) {
  const { c } = useTheme()
  const isOverdue = isOverdueCheque(cheque, today)
  // Shared by the words and the day, so that both turn to the debt colour together.
  const due = { size: 12, tone: isOverdue ? c.debt : c.muted }
  return (
    <Muted size={12}>
      {cheque.bank}{' '}
      <Num size={12} tone={c.muted}>
        {cheque.number}
      </Num>
      {' · '}
      <Text {...due}>{unbroken(isOverdue ? 'متأخر منذ ' : 'يُستحق ')}</Text>
      <Day of={cheque.dueDate} {...due} />
    </Muted>
  )
}

/**
 * The card has no padding of its own, so the row's background reaches its edges and `overflow`
 * clips it there; each part brings its own inset of 14. `rest` serves both the text column and the
 * clear button, which each take the width left over.
 */
const styles = StyleSheet.create({
  card: { padding: 0, overflow: 'hidden' },
  row: { flexDirection: 'row', alignItems: 'center', gap: 12, padding: 14 },
  mark: { width: 38, height: 38, borderRadius: 19, alignItems: 'center', justifyContent: 'center' },
  rest: { flex: 1 },
  end: { alignItems: 'flex-end', gap: 4 },
  note: { paddingHorizontal: 14, paddingBottom: 8 },
  bar: { flexDirection: 'row', alignItems: 'center', gap: 10, paddingHorizontal: 14, paddingBottom: 12 },
})
