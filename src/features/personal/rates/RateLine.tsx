/*
 * Draws one currency's row on the rates page and, when open, the rates noted for it. The row takes
 * its figure from the rate book through lastRate, while the fold-out lists what rateHistory
 * returns, so the two can differ: a currency may have a last rate and still no noted ones. Whether
 * the row is open is decided by the parent. Deleting runs from a history row through a
 * confirmation to the store, and a failed deletion is reported in a second alert.
 */
import { Pressable, StyleSheet, View } from 'react-native'

import { deletePfRate } from '@/books/personal/rates'
import { pfCurrency } from '@/core/personal/currencies'
import { formatRate } from '@/core/personal/moneyText'
import {
  lastRate,
  type PersonalRate,
  type PfRateAnswer,
  type PfRateBook,
  rateHistory,
} from '@/core/personal/rates'
import { formatDay, formatDayShort } from '@/core/values/days'
import { showAlert } from '@/platform/device/alerts'
import { useSetting } from '@/store/views/settings'
import { alertRefusal } from '@/ui/notices/refusals'
import { Quiet } from '@/ui/panels/Panel'
import { RowPress } from '@/ui/rows/RecordRow'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { UnitFigure } from '@/ui/text/UnitFigure'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { TOUCH_TARGET } from '@/ui/theme/tokens'

type RateLineProps = { currency: string; rates: PfRateBook; isOpen: boolean; onPress: () => void }

/** A currency with its last rate. A tap folds out those that were noted for it. */
export function RateLine({ currency, rates, isOpen, onPress }: RateLineProps) {
  const { c } = useTheme()
  const { name } = pfCurrency(currency)
  // Without a last rate the second line turns to the warning tone and says there is none, and the
  // figure is left out. The figure's unit is the rate book's home currency, not the currency of
  // the row.
  const last = lastRate(rates, currency)
  return (
    <>
      <RowPress
        onPress={onPress}
        style={[styles.row, { borderColor: c.ruleSoft }]}
        pressedStyle={{ backgroundColor: c.cardAlt }}
      >
        <View style={styles.words}>
          <Text bold>{name}</Text>
          <Text size={12.5} tone={last ? c.muted : c.warn}>
            {last ? sourceInWords(last) : 'بلا سعر صرف'}
          </Text>
        </View>
        {last && <UnitFigure unit={pfCurrency(rates.home).symbol}>{formatRate(last.rate)}</UnitFigure>}
      </RowPress>
      {isOpen && <History rows={rateHistory(rates.rates, currency, rates.home)} />}
    </>
  )
}

/**
 * Tells where the rate came from: the source 'record' means it was taken from a transaction, and
 * any other source is worded as coming from the exchange rates. The day is added only when the
 * answer carries one.
 */
function sourceInWords({ source, on }: PfRateAnswer): string {
  const words = source === 'record' ? 'من آخر حركة' : 'من أسعار الصرف'
  return on ? `${words}، ${formatDayShort(on)}` : words
}

/**
 * Gets its rows ready from rateHistory and keeps their order.
 */
function History({ rows }: { rows: readonly PersonalRate[] }) {
  const { c } = useTheme()
  const format = useSetting('dateFormat')
  // An empty history doesn't mean the currency has no rate, so the text explains that the figure
  // above may come from a transaction.
  if (rows.length === 0) {
    return <Quiet>لم تكتب لها سعرًا هنا بعد. السعر أعلاه من آخر حركة سجّلتها بها، إن وُجدت.</Quiet>
  }
  return (
    <View style={{ backgroundColor: c.cardAlt }}>
      {rows.map(({ id, on, rate }) => {
        // The same text serves the visible day and the label of the delete button, so a screen
        // reader can tell the buttons of different days apart.
        const day = formatDay(on, format)
        return (
          <View key={id} style={[styles.noted, { borderColor: c.ruleSoft }]}>
            <Num size={13} tone={c.inkSoft} style={styles.words}>
              {day}
            </Num>
            <Num bold size={14}>
              {formatRate(rate)}
            </Num>
            <Pressable
              role="button"
              aria-label={`حذف سعر ${day}`}
              onPress={() => askToDelete(id)}
              style={({ pressed }) => [styles.target, pressed && styles.pressed]}
            >
              <Text bold size={13} tone={c.debt}>
                حذف
              </Text>
            </Pressable>
          </View>
        )
      })}
    </View>
  )
}

/**
 * Only asks; nothing is deleted until the second button is pressed. The row isn't taken out here,
 * as the list is drawn from the rates handed down by the parent.
 */
function askToDelete(id: string): void {
  // The promise is caught here because nothing awaits the button's handler, and a failure would
  // otherwise go unhandled.
  const remove = () => deletePfRate(id).catch((failure) => alertRefusal(failure, 'تعذّر الحذف'))
  showAlert({
    title: 'حذف هذا السعر؟',
    message: 'الحركات التي كُتب عليها سعرها تبقى كما هي.',
    buttons: [
      { text: 'إلغاء', style: 'cancel' },
      { text: 'حذف', style: 'destructive', onPress: remove },
    ],
  })
}

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    minHeight: 60,
    paddingHorizontal: 14,
    paddingVertical: 8,
    borderTopWidth: StyleSheet.hairlineWidth,
  },
  words: { flex: 1 },
  noted: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    paddingHorizontal: 14,
    borderTopWidth: StyleSheet.hairlineWidth,
  },
  target: { minWidth: TOUCH_TARGET, minHeight: TOUCH_TARGET, alignItems: 'center', justifyContent: 'center' },
  pressed: { opacity: 0.6 },
})
