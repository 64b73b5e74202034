/*
 * Asks a manager, on the seller's device, to approve something beyond a limit, and reports the
 * outcome through `onDone`. The outer sheet draws the body only while a request is pending and
 * keys it by round, so a new round starts without the last one's PIN, choice or error. The body
 * sends the PIN to the service and hands on the approval it returns. Turning back answers null,
 * and going on without a connection answers `{ offline: true }`. Failed attempts stay inside the
 * body, so the caller does not hear of them.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

import type { AuditApproval } from '@/core/activity/auditEvent'
import { roleLabelOf } from '@/core/team/membership'
import { APPROVAL_LABEL, type ApprovalKind, type ApprovalLimits } from '@/core/till/approvals'
import { formatMoney } from '@/core/values/money'
import type { Approver } from '@/store/team/approvers'
import { requestApproval } from '@/store/webService/approvals'
import { Button } from '@/ui/controls/Button'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { useSaveInside } from '@/ui/forms/saveInside'
import { FlatIcon } from '@/ui/icons/FlatIcon'
import { LineIcon } from '@/ui/icons/LineIcon'
import { Picker } from '@/ui/pickers/Picker'
import { CardSheet } from '@/ui/sheets/CardSheet'
import { Money } from '@/ui/text/Money'
import { Muted } from '@/ui/text/Muted'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { radius } from '@/ui/theme/tokens'
import { type ApprovalError, approvalError } from './approvalErrors'
import { LEAST_DIGITS, PinEntry } from './PinEntry'
import type { AskedValue, PendingApproval } from './useApproval'

type Currency = { decimals: number; symbol: string }

type Asked = Currency & {
  approvers: readonly Approver[]
  limits: ApprovalLimits
  /** Null when he turned back. */
  onDone: (answer: AuditApproval | null) => void
}

type ApprovalSheetProps = Asked & { visible: boolean; pending: PendingApproval | undefined }

const TITLE = 'موافقة مدير'

/** A manager picks his name and types his PIN, on the phone of whoever sells. */
export function ApprovalSheet({ visible, pending, ...asked }: ApprovalSheetProps) {
  const { c } = useTheme()
  // Closing the card gives the same answer as the button for turning back, so whoever waits for an
  // answer gets one either way.
  return (
    <CardSheet visible={visible} label={TITLE} isTyped={false} onClose={() => asked.onDone(null)}>
      <View style={styles.title}>
        <FlatIcon name="shield-check" color={c.accentFg} />
        <Text role="heading" aria-level={2} bold size={16}>
          {TITLE}
        </Text>
      </View>
      {pending && <ApprovalBody key={pending.round} kind={pending.kind} value={pending.value} {...asked} />}
    </CardSheet>
  )
}

type ApprovalBodyProps = Asked & { kind: ApprovalKind; value: AskedValue }

/**
 * What remains in `money` is `decimals` and `symbol`, passed on to the card that shows the
 * request.
 */
function ApprovalBody({ kind, value, approvers, limits, onDone, ...money }: ApprovalBodyProps) {
  const { c } = useTheme()
  // The uid chosen in the picker. It stays undefined when there is only one approver, as no picker
  // is shown then.
  const [picked, setPicked] = useState<string>()
  const [pin, setPin] = useState('')
  const [error, setError] = useState<ApprovalError>()
  const [isBusy, setBusy] = useState(false)
  useSaveInside(isBusy)
  // A single approver needs no choosing. With several, there is none until one is picked; with an
  // empty list `approvers[0]` is undefined, so `canApprove` stays false.
  const approver = approvers.length > 1 ? approvers.find(({ uid }) => uid === picked) : approvers[0]
  // With an approver known, "123" leaves the button disabled and "1234" enables it, until a
  // request is under way.
  const canApprove = Boolean(approver) && pin.length >= LEAST_DIGITS && !isBusy

  function type(typed: string) {
    setPin(typed)
    // Typing clears a refusal but keeps the offline note, because the button for going on without
    // approval is shown only beside it.
    if (!error?.offline) setError(undefined)
  }

  async function approve() {
    // Repeats the button's condition for the call itself, and lets TypeScript know that `approver`
    // is defined below.
    if (!approver || !canApprove) return
    setBusy(true)
    // This clears the offline error too, so the way on without approval disappears while a new
    // attempt runs.
    setError(undefined)
    // Only the amount and the reference go to the service; `pct` serves the card on screen.
    const { amount, ref } = value
    try {
      // After a success `isBusy` stays true, so the buttons remain disabled until the caller takes
      // the sheet away and no second request can follow.
      onDone(await requestApproval({ approver: approver.uid, pin, kind, amount, ref }))
    } catch (failure) {
      setError(approvalError(failure))
      // The PIN is emptied after any failure, also when offline, so the next attempt needs it
      // typed again. The picked manager stays.
      setPin('')
      setBusy(false)
    }
  }

  return (
    <View style={styles.body}>
      <AskedCard kind={kind} value={value} limits={limits} {...money} />
      {approvers.length > 1 && (
        <Picker
          label="من يوافق"
          title="من يوافق؟"
          placeholder="اختر المدير"
          flow={false}
          value={picked}
          options={approvers.map(({ uid, name, role }) => ({
            value: uid,
            label: name || 'بدون اسم',
            detail: roleLabelOf(role),
          }))}
          onChange={(uid) => {
            setPicked(uid)
            // An error belongs to the manager it was given for, so another choice clears it, the
            // offline one included. The digits already typed stay.
            setError(undefined)
          }}
        />
      )}
      {approver && approvers.length === 1 && (
        <Text align="center">
          يكتب رمزه: <Text bold>{approver.name || 'المدير'}</Text>
        </Text>
      )}
      <PinEntry pin={pin} onChange={type} />
      {error?.offline ? <OfflineNote>{error.text}</OfflineNote> : <RefusalNote text={error?.text} />}
      {error?.offline && (
        <Button variant="secondary" disabled={isBusy} onPress={() => onDone({ offline: true })}>
          تابع بلا موافقة
        </Button>
      )}
      <View style={styles.buttons}>
        <Button variant="secondary" disabled={isBusy} onPress={() => onDone(null)} style={styles.half}>
          تراجع
        </Button>
        <Button
          busy={isBusy}
          disabled={!canApprove}
          icon={<LineIcon name="check" color={c.accentInk} />}
          onPress={approve}
          style={styles.half}
        >
          وافِق
        </Button>
      </View>
    </View>
  )
}

type AskedCardProps = Currency & { kind: ApprovalKind; value: AskedValue; limits: ApprovalLimits }

/** What is asked for, and which limit of the business it goes beyond. */
function AskedCard({ kind, value: { amount, pct }, limits, decimals, symbol }: AskedCardProps) {
  const { c } = useTheme()
  // Discounts and price cuts are held against a percentage, the other kinds against a sum of
  // money.
  const isShare = kind === 'discount' || kind === 'price'
  // Means something only when `isShare` is true; for the money kinds it falls to the price cut
  // limit and is not shown. `most` below is likewise left unused for shares. A `discountPct` of 10
  // reads "10%", while a shortfall shows `shortfallOver` formatted as money, followed by the
  // symbol.
  const share = kind === 'discount' ? limits.discountPct : limits.priceCutPct
  const most = kind === 'shortfall' ? limits.shortfallOver : limits.voidOver
  // On the far side stands what is asked for: the percentage for a share, or the amount when a
  // share comes without one. The tests are against undefined, so a zero is still shown, and with
  // neither value the place stays empty.
  return (
    <View style={[styles.card, { backgroundColor: c.paperAlt }]}>
      <View style={styles.words}>
        <Text bold>{APPROVAL_LABEL[kind]}</Text>
        <Muted size={12.5}>
          فوق الحدّ الذي وضعه المحل (
          <Num size={12.5}>{isShare ? `${share}%` : formatMoney(most, decimals)}</Num>
          {!isShare && ` ${symbol}`})، فيلزمه رمز مدير.
        </Muted>
      </View>
      {isShare && pct !== undefined ? (
        <Num bold tone={c.warn}>{`${pct}%`}</Num>
      ) : (
        amount !== undefined && (
          <Money value={amount} decimals={decimals} symbol={symbol} tone={c.warn} unitTone={c.warn} />
        )
      )}
    </View>
  )
}

/**
 * An assertive alert, so a screen reader speaks it as soon as it appears, even though the focus is
 * still on the keypad or a button.
 */
function OfflineNote({ children }: { children: string }) {
  const { c } = useTheme()
  return (
    <View role="alert" aria-live="assertive" style={[styles.offline, { backgroundColor: c.warnSoft }]}>
      <FlatIcon name="cloud-cross" size={20} color={c.warn} />
      <Text grow bold size={12.5} tone={c.warn}>
        {children}
      </Text>
    </View>
  )
}

const styles = StyleSheet.create({
  title: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  body: { gap: 14, marginTop: 12, paddingBottom: 12 },
  card: { flexDirection: 'row', alignItems: 'center', gap: 12, padding: 14, borderRadius: radius },
  words: { flex: 1 },
  offline: { flexDirection: 'row', gap: 8, paddingHorizontal: 12, paddingVertical: 10, borderRadius: 10 },
  buttons: { flexDirection: 'row', gap: 8 },
  half: { flex: 1 },
})
