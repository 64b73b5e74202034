/*
 * Draws the card in which a monthly limit is given to one category. It keeps no state of its own:
 * the values, the handlers and the readiness to save come in with `form`, so an edit begun on a
 * row elsewhere on the page shows up here. The categories on offer come from useLimitable, which
 * sets beside each what the month has cost. Choosing, typing and saving all go back through the
 * same `form`.
 */
import { useMemo } from 'react'
import { StyleSheet } from 'react-native'

import type { PersonalCategory } from '@/core/personal/categories'
import { pfCurrency } from '@/core/personal/currencies'
import { categoryIcon } from '@/core/personal/icons'
import { monthLabel, pfMoneyText } from '@/core/personal/moneyText'
import { spendingBy } from '@/core/personal/months'
import type { IsoMonth } from '@/core/values/days'
import { PfTile } from '@/features/personal/pieces/PfTile'
import { categoriesByUse } from '@/features/personal/records/categoryUse'
import { usePersonalBooks, useRateBook } from '@/store/views/personal'
import { Button } from '@/ui/controls/Button'
import { Segmented } from '@/ui/controls/Segmented'
import { FlowScope } from '@/ui/flow/FlowScope'
import { Field } from '@/ui/forms/Field'
import { NumericInput } from '@/ui/forms/Input'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { Card } from '@/ui/page/Card'
import { Picker } from '@/ui/pickers/Picker'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import type { BudgetFormState } from './useBudgetForm'

/**
 * `month` is the one shown on the page, not always the present one: it names the single-month
 * choice and decides whose spending stands beside the categories. `home` is the currency the limit
 * is typed in.
 */
type BudgetFormProps = { form: BudgetFormState; month: IsoMonth; home: string }

export function BudgetForm({ form, month, home }: BudgetFormProps) {
  // Before a choice is made `categoryId` is the empty text, which the picker gets as undefined so
  // that its placeholder shows.
  const options = useLimitable(month, form.categoryId)
  return (
    <FlowScope>
      <Card style={styles.card}>
        <Text role="heading" aria-level={2} bold size={16}>
          {form.isSet ? 'تعديل الميزانية' : 'حدّد ميزانية'}
        </Text>
        <Picker
          label="على ماذا؟"
          placeholder="اختر تصنيف مصروف"
          value={form.categoryId || undefined}
          options={options}
          showLeading
          onChange={form.choose}
        />
        <Field label={`كم تسمح لنفسك في الشهر؟ (${pfCurrency(home).name})`}>
          <NumericInput
            // A field of its own for each row that is edited, which takes the focus and comes into view.
            key={form.edits}
            autoFocus={form.edits > 0}
            aria-label="السقف الشهري"
            placeholder="0"
            value={form.amount}
            onChangeText={form.typeAmount}
          />
        </Field>
        <Field label="يسري">
          <Segmented
            options={[
              { value: 'every', label: 'كل شهر من الآن' },
              { value: 'once', label: `${monthLabel(month)} فقط` },
            ]}
            value={form.scope}
            onChange={form.setScope}
          />
        </Field>
        <RefusalNote text={form.error} />
        <Button busy={form.isBusy} disabled={!form.isWhole} onPress={form.save}>
          احفظ الحد
        </Button>
        <Muted size={11.5}>المصروف بعملة أخرى يُحسب بسعر صرفه، وما لا سعر له لا يدخل في الميزانية.</Muted>
      </Card>
    </FlowScope>
  )
}

/** The expense categories, each with what the month has cost so far. An archived one while its limit is edited. */
function useLimitable(month: IsoMonth, chosen: string) {
  const books = usePersonalBooks()
  const rates = useRateBook()
  // The sums run over the records, so they are made again only when one of the four dependencies
  // changes. The typed amount is not among them.
  return useMemo(() => {
    // Until both the books and the rates are there, the picker has nothing to offer.
    if (!books || !rates) return []
    const spending = spendingBy(rates.txns, rates, month, 'category')
    const detail = ({ id }: PersonalCategory) => {
      // A category without spending has no entry, and a sum of zero is falsy too, so both go
      // without a detail line.
      const spent = spending.get(id)
      return spent ? `صرفت ${pfMoneyText(spent, rates.home)} في ${monthLabel(month)}` : undefined
    }
    return categoriesByUse(books.pfCategories, books.pfTxns, 'expense', chosen).map((category) => ({
      value: category.id,
      label: category.name,
      detail: detail(category),
      leading: <PfTile icon={categoryIcon(category)} size={32} />,
    }))
  }, [books, rates, month, chosen])
}

const styles = StyleSheet.create({ card: { gap: 14, borderRadius: 20 } })
