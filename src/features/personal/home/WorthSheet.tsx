/** How the net worth is made up, line by line. */
import { router } from 'expo-router'
import { StyleSheet, View } from 'react-native'

import { isHeldAccount, liveAccounts, type PersonalAccount } from '@/core/personal/accounts'
import { pfMoneyText } from '@/core/personal/moneyText'
import { convert } from '@/core/personal/rates'
import type { MoneyAmount } from '@/core/values/money'
import { PfMoney } from '@/features/personal/pieces/PfMoney'
import { useCurrentDay } from '@/store/views/currentDay'
import {
  useAccountBalances,
  useDebts,
  useNetWorth,
  usePersonalBooks,
  useRateBook,
} from '@/store/views/personal'
import { Footer } from '@/ui/panels/Footer'
import { CardSheet } from '@/ui/sheets/CardSheet'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'

type WorthSheetProps = { visible: boolean; onClose: () => void }

/**
 * The words stand in for the minus sign, as the callers show the total through Math.abs. A total
 * of exactly 0 gets the words for owning.
 */
export function worthWords(total: MoneyAmount): string {
  return total < 0 ? 'ما عليك أكثر مما تملك' : 'صافي ما تملك'
}

/**
 * Lines is mounted only while the sheet is visible, so its store hooks and conversions do not run
 * behind a closed sheet.
 */
export function WorthSheet({ visible, onClose }: WorthSheetProps) {
  const title = 'كيف حُسب «صافي ما تملك»؟'
  return (
    <CardSheet visible={visible} label={title} onClose={onClose}>
      <Text role="heading" aria-level={2} bold size={18} style={styles.title}>
        {title}
      </Text>
      {visible && <Lines onClose={onClose} />}
    </CardSheet>
  )
}

/**
 * Lists the counted accounts, then what others owe the user, what he owes, and what is still to be
 * paid. The total comes from useNetWorth and is not summed from these lines, so a change to which
 * lines appear here must match that calculation, or the sheet no longer adds up.
 */
function Lines({ onClose }: Pick<WorthSheetProps, 'onClose'>) {
  const { c } = useTheme()
  const books = usePersonalBooks()
  const worth = useNetWorth()
  const debts = useDebts()
  const balances = useAccountBalances()
  const rates = useRateBook()
  const today = useCurrentDay()
  // All five sources must be there, since a partial list would not explain the total. The hooks
  // stand above this return because React needs them called in the same order at each render.
  if (!books || !worth || !debts || !balances || !rates) return null

  const { home } = rates
  // An account without an entry among the balances counts as 0, which also keeps it out of the
  // archived ones added below.
  const balanceOf = ({ id }: PersonalAccount) => balances.get(id) ?? 0
  // An archived account is still his money: without its line the lines would not come to the total.
  const archived = books.pfAccounts.filter((account) => account.archived && balanceOf(account) !== 0)
  const accounts = [...liveAccounts(books.pfAccounts), ...archived]
  // Splits the accounts in two: those that pass get a line of their own, the others are named in
  // the note under the total, so none in the list goes unmentioned.
  const isCounted = (account: PersonalAccount) => !account.excluded && !isHeldAccount(account)
  const leftOut = accounts
    .filter((account) => !isCounted(account))
    .map((account) => {
      // Being held for someone is asked first, so an account that is both held and excluded is
      // explained by the person's name.
      const why = isHeldAccount(account) ? `مال ${account.custody?.person}` : 'مستبعد'
      // Stated in the account's own currency, unconverted, as it takes no part in the sum.
      return `«${account.name}» (${why}، ${pfMoneyText(balanceOf(account), account.currency)})`
    })

  // Closes the sheet before leaving. The open state lives in the card on the home page, and would
  // still be set on coming back.
  const openDebts = () => {
    onClose()
    router.push('/personal/debts')
  }
  return (
    <>
      {accounts.filter(isCounted).map((account) => (
        <Line
          key={account.id}
          label={account.name}
          detail={account.currency === home ? undefined : pfMoneyText(balanceOf(account), account.currency)}
          amount={convert(balanceOf(account), account.currency, home, rates, today)}
          home={home}
        />
      ))}
      <Line label="لك عند الناس" sign="زائد" amount={debts.totals.owedToYou} home={home} tone={c.paid} />
      <Line label="عليك للناس" sign="ناقص" amount={debts.totals.youOwe} home={home} tone={c.debt} />
      {worth.rests !== 0 && (
        <Line
          label="باقي عليك دفعه"
          detail="مثل باقي ثمن شيء دفعت عربونه"
          sign="ناقص"
          amount={worth.rests}
          home={home}
          tone={c.debt}
        />
      )}
      <Line isTotal label={worthWords(worth.total)} amount={Math.abs(worth.total)} home={home} />
      {leftOut.length > 0 && (
        <Muted size={12} style={styles.note}>
          {`خارج المجموع: ${leftOut.join('، ')}. غيّر ذلك من تعديل الحساب.`}
        </Muted>
      )}
      <Footer label="ما لك وما عليك بالتفصيل" onPress={openDebts} />
    </>
  )
}

/**
 * `detail` and `sign` are finished words, while `amount` is a figure in the currency `home`. The
 * sign does not change the amount; it only tells the reader whether to add or subtract it.
 */
type LineProps = {
  label: string
  detail?: string
  sign?: 'زائد' | 'ناقص'
  /** Null without a rate. */
  amount: MoneyAmount | null
  home: string
  tone?: string
  isTotal?: boolean
}

/**
 * Only null brings up the words for a missing rate. An amount of 0 is a real figure and is shown
 * as money, so the test must not become a plain falsy check.
 */
function Line({ label, detail, sign, amount, home, tone, isTotal }: LineProps) {
  const { c } = useTheme()
  // Placed after the base style, so the total's width of 1.5 replaces the hairline there, while
  // other lines change only the colour.
  const rule = isTotal ? { borderTopWidth: 1.5, borderColor: c.ink } : { borderColor: c.ruleSoft }
  return (
    <View style={[styles.line, rule]}>
      <View style={styles.words}>
        <Text bold={isTotal} size={14} numberOfLines={1}>
          {label}
        </Text>
        {detail ? (
          <Muted size={12} numberOfLines={1}>
            {detail}
          </Muted>
        ) : null}
      </View>
      {sign && <Muted size={12}>{sign}</Muted>}
      {amount === null ? (
        <Text size={13} tone={c.warn}>
          بلا سعر صرف
        </Text>
      ) : (
        <PfMoney value={amount} currency={home} tone={tone} size={isTotal ? 18 : 15} />
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  title: { marginBottom: 8 },
  line: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    minHeight: 46,
    paddingVertical: 6,
    borderTopWidth: StyleSheet.hairlineWidth,
  },
  words: { flex: 1 },
  note: { paddingVertical: 10 },
})
