/** What a row can do with a person who owes the user, or whom he owes. */
import { personDebtReading } from '@/core/money/balanceReadings'
import type { PersonDebts } from '@/core/personal/debts'
import { pfMoneyText } from '@/core/personal/moneyText'
import { preview } from '@/ui/rows/RecordPreview'
import type { RowAction, RowRecord } from '@/ui/rows/rowRecord'
import { openRecord } from './openRecord'

export function personActions({ key, name, owes, last }: PersonDebts): RowRecord {
  const amounts = [...owes.values()]
  // Returns the handler instead of opening the form right away. The form is given the name of the
  // person; the key serves the link to the page.
  const start = (kind: 'lend' | 'borrow' | 'collect' | 'repay') => () => openRecord({ kind, person: name })
  const collect: RowAction = {
    key: 'collect',
    label: 'ردّ لي',
    icon: 'hand-money',
    tone: 'paid',
    onPress: start('collect'),
  }
  const repay: RowAction = {
    key: 'repay',
    label: 'رددت له',
    short: 'رددت',
    icon: 'card-send',
    onPress: start('repay'),
  }
  // The debts are kept by currency, and the sign tells the direction: above zero the person owes
  // the user, below zero the user owes. With 50 in one currency and -20 in another, both actions
  // appear, collecting first.
  const settling = [
    ...(amounts.some((amount) => amount > 0) ? [collect] : []),
    ...(amounts.some((amount) => amount < 0) ? [repay] : []),
  ]
  // Settled currencies stay in the map as zero and are left out of the facts. If none is open, the
  // preview shows the settled word as its status instead.
  const open = [...owes].filter(([, amount]) => amount !== 0)
  return {
    title: name,
    href: { pathname: '/personal/person', params: { key } },
    ...preview({
      icon: 'user-rounded',
      kicker: 'بينك وبينه',
      title: name,
      facts: open.map(([currency, owed]) => {
        const { word, amount } = personDebtReading(owed)
        return { label: word, value: pfMoneyText(amount, currency) }
      }),
      date: last,
      status: open.length === 0 ? { text: personDebtReading(0).word, tone: 'paid' } : undefined,
    }),
    menu: [
      ...settling,
      { key: 'lend', label: 'سلّفته', icon: 'user-hand-up', tone: 'warn', onPress: start('lend') },
      {
        key: 'borrow',
        label: 'استلفت منه',
        short: 'استلفت',
        icon: 'hand-shake',
        tone: 'neutral',
        onPress: start('borrow'),
      },
    ],
    leading: settling,
  }
}
