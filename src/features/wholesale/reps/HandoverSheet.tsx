/** A rep hands over his cash: it is counted first, and only then compared with what he should have. */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

import { handOverRepCash } from '@/books/wholesale/repCash'
import { type DrawerVariance, shiftVariance } from '@/core/till/drawer'
import { formatDay, isoDay } from '@/core/values/days'
import { type MoneyAmount, parseMoney } from '@/core/values/money'
import type { RepCashDue } from '@/core/wholesale/repCash'
import type { SalesRep } from '@/core/wholesale/reps'
import { CashDrawerField } from '@/features/till/shift/CashDrawerField'
import { useCashDrawer } from '@/features/till/shift/useCashDrawer'
import { useMoneyText } from '@/store/views/moneyText'
import { useSetting } from '@/store/views/settings'
import { useOthersDrawers, useShifts } from '@/store/views/staff'
import { useCashLeftAtTill, useRepCash } from '@/store/views/wholesale'
import { Button } from '@/ui/controls/Button'
import { Field } from '@/ui/forms/Field'
import { Hint } from '@/ui/forms/Hint'
import { Input, NumericInput } from '@/ui/forms/Input'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { SwitchLine } from '@/ui/forms/SwitchLine'
import { useTypedField } from '@/ui/forms/typedText'
import { useSubmit } from '@/ui/forms/useSubmit'
import { refusalText } from '@/ui/notices/refusals'
import { SumLine } from '@/ui/panels/figures'
import { ExpenseSheet } from '@/ui/sheets/ExpenseSheet'
import { Amount } from '@/ui/text/Amount'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { toneColors } from '@/ui/theme/tones'

type HandoverSheetProps = {
  /** Absent while the sheet is closed. */
  rep: SalesRep | undefined
  onClose: () => void
}

/**
 * Handover is mounted only while there is a rep, so its count and figures are gone once the sheet
 * closes and the next opening starts from a blank count.
 */
export function HandoverSheet({ rep, onClose }: HandoverSheetProps) {
  return (
    <ExpenseSheet
      visible={rep !== undefined}
      title={rep ? `تسليم النقدية: ${rep.name}` : 'تسليم النقدية'}
      onClose={onClose}
    >
      {rep && <Handover rep={rep} onClose={onClose} />}
    </ExpenseSheet>
  )
}

/** As it stood when the cash was counted. Whatever he takes from then on is for the next handover. */
type Counted = {
  /**
   * The whole of what he owes, before any cash left in his own drawer is taken off.
   */
  readonly due: RepCashDue
  readonly counted: MoneyAmount
  /**
   * A second set of figures with a due of its own, the amount that stayed in his drawer and the
   * leftAtTill to be booked with it.
   */
  readonly withoutTill: ReturnType<typeof useCashLeftAtTill>
}

const DRAWER_OPEN = 'درجه مفتوح. إن كان نقده في المحل، فعُدّه وأقفله من «الوردية» أولًا، وإلا ظهر هنا عجزًا.'

/**
 * Holds the step the handover is in. Without figures Count is shown; as soon as it reports some,
 * Confirmation takes its place, and nothing here leads back. That order keeps the expected sum off
 * the screen until the cash has been typed.
 */
function Handover({ rep, onClose }: { rep: SalesRep; onClose: () => void }) {
  // A snapshot, not a live view: payments the rep takes while the sheet is open change neither the
  // expected sum nor the difference.
  const [figures, setFigures] = useState<Counted>()
  // The field in which the cash was counted has gone by then.
  useTypedField(() => figures !== undefined)
  // Unlike the figures this is read live, so the hint goes away once the rep's drawer is no longer
  // among the open ones.
  const hasDrawerOpen = useOthersDrawers(undefined).some(({ openedBy }) => openedBy === rep.uid)
  return (
    <>
      {hasDrawerOpen && <Hint>{DRAWER_OPEN}</Hint>}
      {figures ? (
        <Confirmation rep={rep} {...figures} onClose={onClose} />
      ) : (
        <Count rep={rep} onCounted={setFigures} />
      )}
    </>
  )
}

/**
 * Takes the count without showing what is expected. On the press it hands up due and withoutTill
 * as they stand in that render, so all three figures belong to the same moment.
 */
function Count({ rep, onCounted }: { rep: SalesRep; onCounted: (figures: Counted) => void }) {
  const decimals = useSetting('decimals')
  const dateFormat = useSetting('dateFormat')
  // Undefined while there are no figures for him. The button then stays disabled, since a count
  // could not be compared with anything.
  const due = useRepCash(rep.uid)?.due
  const withoutTill = useCashLeftAtTill(rep.uid)
  // Kept as text so that a blank field and a count of zero stay apart: the first blocks the
  // button, while '0' is a valid handover of nothing.
  const [text, setText] = useState('')
  return (
    <>
      <Field label="المبلغ المستلم" hint="عُدّ النقد الذي سلّمه المندوب واكتبه قبل أن ترى المتوقع.">
        <NumericInput autoFocus placeholder="0" value={text} onChangeText={setText} />
      </Field>
      {due?.isFirst && (
        // What he handed over before anybody wrote it down would otherwise be booked as missing.
        <Hint>
          {`هذا أول تسليم له، والمتوقع كل ما قبضه منذ ${formatDay(isoDay(Date.parse(due.from)), dateFormat)}. إن سلّمك شيئًا منه من قبل، فأضفه إلى المبلغ.`}
        </Hint>
      )}
      <Button
        disabled={text.trim() === '' || !due}
        onPress={() => due && onCounted({ due, withoutTill, counted: parseMoney(text, decimals) })}
      >
        احسب الفرق
      </Button>
    </>
  )
}

/**
 * Names the theme colour for each reading of the difference. The figure line and the headline both
 * look it up here, so they agree, and a new reading needs an entry.
 */
const TONES = { exact: 'paid', short: 'debt', over: 'warn' } as const

type ConfirmationProps = Counted & { rep: SalesRep; onClose: () => void }

/**
 * Shows the difference, asks where the cash went and books the handover. It works from the figures
 * frozen at the count, never from the live due, so what is confirmed is what was on the screen.
 */
function Confirmation({ rep, due: all, withoutTill, counted, onClose }: ConfirmationProps) {
  const { c } = useTheme()
  const moneyText = useMoneyText()
  // Off at first, so the full due applies by default. The switch that turns it on appears only
  // when a nonzero amount stayed in his drawer.
  const [isLeft, setLeft] = useState(false)
  // Swaps the whole due, not just its sum, so that the id, the start and the entries booked belong
  // to the expected figure shown. With 50,000 due and 20,000 left in the drawer, turning the
  // switch on makes 30,000 due, and a count of 30,000 goes from short to exact. With the switch
  // off, leftAtTill stays undefined.
  const { due, leftAtTill } = (isLeft && withoutTill) || { due: all, leftAtTill: undefined }
  const [note, setNote] = useState('')
  // Has three states: undefined while the question is unanswered, the empty text for cash that is
  // in no open drawer, and otherwise the drawerOf reported by the field.
  const [chosen, choose] = useState<string>()
  // The choice lives here and is passed into the hook, because the switch for "in no open drawer"
  // has to set the same value as the field does.
  const drawer = useCashDrawer({ moves: true, chosen }, (change) => choose(change.drawerOf))
  const { drawerOf } = drawer
  // The rep may have a shift of his own at the till, but he hands nothing over to himself.
  const offered = drawer.offered.filter(({ openedBy }) => openedBy !== rep.uid)
  // This is the open shift of the user who receives the cash, not the rep's. With one open he is
  // not asked, and a hint tells him that the amount goes into his own drawer.
  const hasOwnDrawer = Boolean(useShifts()?.open)
  // Whoever has none open may have put the cash into a cashier's, and would book it twice by forgetting to say so.
  const isAsked = !hasOwnDrawer && offered.length > 0
  const { isBusy, error, submit } = useSubmit((failure) =>
    refusalText(failure, 'تعذّر تسجيل الاستلام. حاول مجددًا.'),
  )
  // The expected sum follows the switch above while the count stays fixed, so toggling it
  // recomputes the difference together with its word and colour.
  const difference = shiftVariance(due.expected, counted)
  const tone = c[TONES[difference.reading]]

  const confirm = () =>
    submit(async () => {
      // The id comes with the due and is not made here, so pressing again after a failure, with
      // the same figures, sends the same handover id.
      const { handoverId: id, from, expected, entries } = due
      // Both the count and the expected sum are sent, not the difference, which can be worked out
      // from them.
      await handOverRepCash({
        id,
        repUid: rep.uid,
        repName: rep.name,
        from,
        counted,
        expected,
        entries,
        note,
        drawerOf,
        leftAtTill,
      })
      // Comes after the await, so a refused handover leaves the sheet open with its note and
      // choices intact.
      onClose()
    })

  // While the question of where the cash went is asked, the button waits for chosen to be set.
  // Ticking "in no open drawer" stores the empty text, which counts as an answer; unticking it
  // stores undefined and blocks the button again.
  return (
    <>
      <Headline difference={difference} />
      <View style={styles.lines}>
        <SumLine label="المبلغ المستلم" amount={counted} />
        <SumLine label="المتوقع" amount={due.expected} />
        <SumLine label="الفرق" amount={Math.abs(difference.variance)} tone={tone} />
      </View>
      {withoutTill && withoutTill.amount !== 0 && (
        <SwitchLine
          label={`بقي نقد درجه في المحل (${moneyText(withoutTill.amount)})`}
          hint="أقفل درجه بنفسه، ولم يحمل ما فيه معه."
          checked={isLeft}
          onChange={setLeft}
        />
      )}
      <Field label="ملاحظة">
        <Input placeholder="اختياري" maxLength={200} value={note} onChangeText={setNote} />
      </Field>
      {hasOwnDrawer && !drawerOf && <Hint>يدخل المبلغ في درج ورديتك المفتوحة.</Hint>}
      {isAsked && <Hint>أين وضعت المبلغ؟</Hint>}
      <CashDrawerField comesIn drawer={{ ...drawer, offered }} />
      {isAsked && (
        <SwitchLine
          label="ليس في درج مفتوح"
          hint="في الخزنة، أو معك."
          checked={chosen === ''}
          onChange={(isElsewhere) => choose(isElsewhere ? '' : undefined)}
        />
      )}
      <RefusalNote text={error} />
      <Button busy={isBusy} disabled={isAsked && chosen === undefined} onPress={confirm}>
        تأكيد الاستلام
      </Button>
    </>
  )
}

/** Neither is written with a sign: the word and the colour tell which way it went. */
function Headline({ difference: { reading, label, variance } }: { difference: DrawerVariance }) {
  // Background and text colour come from one tone, so they always match. An exact count shows the
  // word alone, as an amount of zero is left out below.
  const { bg, fg } = toneColors(useTheme().c, TONES[reading])
  return (
    <View style={[styles.headline, { backgroundColor: bg }]}>
      <Text bold size={17} tone={fg}>
        {label}
      </Text>
      {variance !== 0 && <Amount value={Math.abs(variance)} tone={fg} size={22} />}
    </View>
  )
}

const styles = StyleSheet.create({
  headline: { alignItems: 'center', gap: 2, padding: 14, borderRadius: 14 },
  lines: { gap: 8 },
})
