/** Writes a customer's return against his earlier sales. */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

import { byId, groupBy, NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { customerLabel } from '@/core/sales/invoice'
import { firstPick, type OfferedGroup } from '@/core/sales/returnPicks'
import { arabicIncludes } from '@/core/values/arabicText'
import { useCustomerLedger } from '@/store/views/parties'
import { useReturnable, useWalkInSale } from '@/store/views/returns'
import { useSetting } from '@/store/views/settings'
import { Input } from '@/ui/forms/Input'
import { TextLink } from '@/ui/forms/TextLink'
import { FormScroll } from '@/ui/keyboard/FormScroll'
import { EmptyState } from '@/ui/page/EmptyState'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { StatePage } from '@/ui/page/StatePage'
import { Muted } from '@/ui/text/Muted'
import { GroupRow } from './GroupRow'
import { RefundCard } from './RefundCard'
import { ReturnBar } from './ReturnBar'
import { type ReturnAccount, type ReturnDraft, useReturnDraft } from './useReturnDraft'

const TITLE = 'راجع'

const NO_CUSTOMER = {
  icon: 'zoom',
  title: 'هذا الزبون غير موجود',
  body: 'الراجع يبدأ من فاتورة زبون.',
} as const

/**
 * Six offered groups or fewer show without a search field; the seventh brings it.
 */
const MOST_WITHOUT_SEARCH = 6

/** Years of purchases are reached through the search, and not drawn all at once. */
const MOST_DRAWN = 40

/** With an `invoiceId` it begins with the goods of that sale alone. A walk-in customer is known by nothing else. */
export function Return({ customerId, invoiceId }: { customerId?: RecordId; invoiceId?: RecordId }) {
  // Hooks must run in the same order on each render, so both are called and the one not wanted is
  // given undefined. With a `customerId` the account is his ledger, and `invoiceId` then only
  // narrows what is offered.
  const ledger = useCustomerLedger(customerId)
  const walkIn = useWalkInSale(customerId ? undefined : invoiceId)
  const account = customerId ? ledger : walkIn
  // Null and undefined part ways here: null shows the "no such customer" text, while undefined
  // shows the same page without it.
  if (!account) return <StatePage title={TITLE} empty={account === null ? NO_CUSTOMER : undefined} />
  // The key remounts the form when another customer, or another walk-in sale, is opened, so that
  // picks and the widened state of one account are not carried into the next.
  return <ReturnForm key={customerId ?? invoiceId} account={account} invoiceId={invoiceId} />
}

function ReturnForm({ account, invoiceId }: { account: ReturnAccount; invoiceId?: RecordId }) {
  const [isWidened, setWidened] = useState(false)
  // Undefined without an `invoiceId`, after widening, or when the id is not among the account's
  // rows. The offer is then asked for without a sale, and the heading speaks of all his invoices.
  const sale = invoiceId && !isWidened ? byId(account.rows).get(invoiceId) : undefined
  // The shared `NO_ROWS` keeps one identity between renders. A fresh array here would make the
  // memos in `useReturnDraft` run again each time.
  const offered = useReturnable(account.customer.id, sale?.id) ?? NO_ROWS
  // Picks are held in this hook by group key, above the list, so neither searching nor widening
  // the offer clears them.
  const draft = useReturnDraft(account, offered)
  // Saving uses the goods up a moment before this page gives way to the return's own.
  const isOffered = offered.length > 0 || draft.isBusy

  // The link to all his purchases needs both a narrowed sale and a customer id, since a walk-in
  // has no other purchases to widen to. The refund card waits until some goods are picked.
  return (
    <Screen>
      <PageHeader title={TITLE} subtitle={customerLabel({ customerName: account.customer.name })} back />
      <FormScroll contentContainerStyle={styles.page} footer={isOffered && <ReturnBar draft={draft} />}>
        <View style={styles.scope}>
          <Muted grow>{sale ? `من الفاتورة رقم ${sale.number}` : 'من كل فواتيره، الأحدث أولًا'}</Muted>
          {sale && account.customer.id && <TextLink label="كل مشترياته" onPress={() => setWidened(true)} />}
        </View>
        {isOffered ? (
          <Goods offered={offered} draft={draft} />
        ) : (
          <EmptyState icon="cube" title="لا يوجد ما يُرجَع" body="لم يبقَ من هذه المشتريات صنف لم يرجع." />
        )}
        {draft.hasGoods && <RefundCard draft={draft} />}
      </FormScroll>
    </Screen>
  )
}

function Goods({ offered, draft }: { offered: readonly OfferedGroup[]; draft: ReturnDraft }) {
  const decimals = useSetting('decimals')
  const symbol = useSetting('currencySymbol')
  const [search, setSearch] = useState('')
  const found = offered.filter(({ group }) => arabicIncludes(group.name, search))
  // The set holds the offer objects themselves, so the filter below must run over the same
  // `offered` array for `has` to match, and it keeps that array's order. With 100 matches and a
  // pick on the 70th, 41 rows are drawn; a pick whose quantity is 0 keeps no row.
  const drawn = new Set(found.slice(0, MOST_DRAWN))
  // What is picked stays in view, since it will be saved whatever the search says.
  const shown = offered.filter((offer) => drawn.has(offer) || draft.picks.get(offer.group.key)?.qty)
  // Counted over the whole offer and not the drawn rows, so a row is still marked when the search
  // or the limit hides its namesake.
  const byName = groupBy(offered, ({ group }) => group.name)

  // The field also stays while it holds text, or a shrinking offer could leave a filter nobody can
  // clear. Both notes below count `found`, so "no such item" can stand under rows that are there
  // only because they are picked. A group without a pick is given `firstPick`, which enters the
  // draft only through `onChange`.
  return (
    <>
      {(offered.length > MOST_WITHOUT_SEARCH || search !== '') && (
        <Input
          flow={false}
          aria-label="ابحث عن صنف"
          placeholder="ابحث عن صنف"
          returnKeyType="search"
          value={search}
          onChangeText={setSearch}
        />
      )}
      {shown.map(({ group, out }) => (
        <GroupRow
          key={group.key}
          group={group}
          out={out}
          pick={draft.picks.get(group.key) ?? firstPick(group)}
          decimals={decimals}
          symbol={symbol}
          refusal={draft.whyApart(group)}
          hasNamesake={(byName.get(group.name) ?? NO_ROWS).length > 1}
          onChange={(pick) => draft.setPick(group.key, pick)}
        />
      ))}
      {search !== '' && found.length === 0 && <Muted align="center">لا صنف بهذا الاسم في مشترياته.</Muted>}
      {found.length > MOST_DRAWN && <Muted align="center">ابحث بالاسم لتصل إلى بقية الأصناف.</Muted>}
    </>
  )
}

const styles = StyleSheet.create({
  page: { gap: 10, paddingHorizontal: 16, paddingBottom: 24 },
  scope: { flexDirection: 'row', alignItems: 'center', gap: 12 },
})
