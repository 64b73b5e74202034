/** Takes the place of a payment form once the money is recorded: what was recorded, its voucher, and the way back. */
import { router } from 'expo-router'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

import { voidMoneyRecord } from '@/books/trash/voidMoneyRecord'
import type { MoneyRecordRef, MoneyRecordView } from '@/core/parties/vouchers'
import { voucherHref } from '@/features/sales/voucher/voucherAddress'
import { showAlert } from '@/platform/device/alerts'
import { useMoneyText } from '@/store/views/moneyText'
import { useMoneyRecord } from '@/store/views/vouchers'
import { Button } from '@/ui/controls/Button'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { useSubmit } from '@/ui/forms/useSubmit'
import { DoneCard } from '@/ui/notices/DoneCard'
import { refusalText } from '@/ui/notices/refusals'
import { Card } from '@/ui/page/Card'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { balanceLine, doneTitle, numberedVouchers, numberLine, severalPaymentsLine } from './moneyDoneWords'
import { useVoucherPrinting, VoucherPaper } from './VoucherPaper'

type MoneyDoneCardProps = {
  /** Key the card by it, so that other money gets a fresh card. */
  record: MoneyRecordRef
  undo?: boolean
  /** One more line under the title. */
  extra?: string
  onAnother?: () => void
  /** Also called after an undo. The caller removes the card. */
  onClose: () => void
}

export function MoneyDoneCard(props: MoneyDoneCardProps) {
  const view = useLastView(props.record)
  if (view) return <Recorded {...props} view={view} />
  return (
    <Card>
      <Muted>{view === null ? 'لم تعد هذه الدفعة موجودة.' : 'جارٍ التحميل…'}</Muted>
    </Card>
  )
}

type RecordedProps = MoneyDoneCardProps & { view: MoneyRecordView }

function Recorded({ record, view, undo = true, extra, onAnother, onClose }: RecordedProps) {
  const { c } = useTheme()
  const written = useMoneyText()
  const printing = useVoucherPrinting(record)
  const { askToUndo, isUndoing, error } = useUndo(record, onClose)

  function takeBack() {
    printing.automatic.disarm()
    askToUndo(view)
  }

  const balance = balanceLine(view, written)
  const remarks = [severalPaymentsLine(view), extra, numberLine(view)].filter(Boolean)
  return (
    <DoneCard title={doneTitle(view, written)}>
      <View>
        {balance && (
          <Text bold tone={balance.tone === 'text-debt' ? c.debt : c.paid}>
            {balance.text}
          </Text>
        )}
        {remarks.map((remark) => (
          <Muted key={remark}>{remark}</Muted>
        ))}
      </View>
      <VoucherPaper
        record={record}
        view={view}
        printing={printing}
        disabled={isUndoing}
        onOpen={() => router.push(voucherHref(record))}
      />
      <RefusalNote text={error} />
      <View style={styles.buttons}>
        {undo && (
          // A voucher would reach somebody's hands for money that is no longer in the books.
          <Button variant="ghost" busy={isUndoing} disabled={Boolean(printing.busy)} onPress={takeBack}>
            تراجع
          </Button>
        )}
        {onAnother && (
          <Button variant="secondary" disabled={isUndoing} onPress={onAnother} style={styles.button}>
            دفعة أخرى
          </Button>
        )}
        <Button disabled={isUndoing} onPress={onClose} style={styles.button}>
          تم
        </Button>
      </View>
    </DoneCard>
  )
}

/** The card keeps its face while an undo takes its rows out of the books one by one. */
function useLastView(record: MoneyRecordRef): MoneyRecordView | null | undefined {
  const view = useMoneyRecord(record)
  const [last, setLast] = useState(view)
  if (view && view !== last) setLast(view)
  return view ?? last ?? view
}

function useUndo(record: MoneyRecordRef, onUndone: () => void) {
  const { isBusy, error, submit } = useSubmit((failure) =>
    refusalText(failure, 'تعذّر إلغاء الدفعة. حاول مجددًا.'),
  )

  const undo = () =>
    submit(async () => {
      await voidMoneyRecord(record)
      onUndone()
    })

  /** A numbered voucher may be in somebody's hands already. */
  function askToUndo(view: MoneyRecordView) {
    const vouchers = numberedVouchers(view)
    if (!vouchers) return undo()
    return showAlert({
      title: `إلغاء ${vouchers}؟`,
      message: `طُبع لهذه الدفعة ${vouchers}. ألغِ الدفعة على أي حال؟ يظهر الرقم في قائمة الأرقام الملغاة.`,
      buttons: [
        { text: 'أبقِها', style: 'cancel' },
        { text: 'ألغِ الدفعة', style: 'destructive', onPress: undo },
      ],
    })
  }

  return { askToUndo, isUndoing: isBusy, error }
}

const styles = StyleSheet.create({
  buttons: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
  button: { flexGrow: 1 },
})
