/*
 * Shows the personal accounts as a sideways scrolling row of cards that ends in a dashed card for
 * adding one. AccountsStrip takes each account paired with its balance from one hook and hands
 * both to AccountCard, which leads to the page of that account. Both draw on the one style sheet
 * at the end.
 */
import { router } from 'expo-router'
import { Pressable, ScrollView, StyleSheet, View } from 'react-native'

import type { PersonalAccount } from '@/core/personal/accounts'
import { accountIcon } from '@/core/personal/icons'
import { pfMoneyText } from '@/core/personal/moneyText'
import type { MoneyAmount } from '@/core/values/money'
import { PfMoney } from '@/features/personal/pieces/PfMoney'
import { PfTile } from '@/features/personal/pieces/PfTile'
import { usePfAccounts } from '@/store/views/personal'
import { HeaderPill } from '@/ui/controls/HeaderPill'
import { FlatIcon } from '@/ui/icons/FlatIcon'
import { SectionTitle } from '@/ui/page/SectionTitle'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'

/** The accounts side by side, each with what it holds. */
export function AccountsStrip() {
  const { c } = useTheme()
  const accounts = usePfAccounts()
  // Nothing at all shows until the accounts are there. An empty list is different: the title and
  // the card for a new account still appear.
  if (!accounts) return null
  return (
    <View>
      <SectionTitle action={<HeaderPill label="الكل" onPress={() => router.navigate('/customers')} />}>
        حساباتك
      </SectionTitle>
      <ScrollView
        horizontal
        showsHorizontalScrollIndicator={false}
        keyboardShouldPersistTaps="handled"
        style={styles.strip}
        contentContainerStyle={styles.cards}
      >
        {accounts.map(({ account, balance }) => (
          <AccountCard key={account.id} account={account} balance={balance} />
        ))}
        <Pressable
          role="button"
          aria-label="حساب جديد"
          onPress={() => router.push('/personal/account-form')}
          style={({ pressed }) => [
            styles.card,
            styles.added,
            { borderColor: c.accentFg },
            pressed && styles.pressed,
          ]}
        >
          <FlatIcon name="wallet" size={24} color={c.accentFg} />
          <Text bold size={13} align="center" tone={c.accentFg}>
            حساب جديد
          </Text>
        </Pressable>
      </ScrollView>
    </View>
  )
}

/**
 * The balance is shown in the account's own currency, not converted to the home one. The label for
 * screen readers joins name and balance, because a label on the button is read in place of the
 * texts inside it. Only a balance below zero takes the debt colour; zero keeps the plain ink.
 */
function AccountCard({ account, balance }: { account: PersonalAccount; balance: MoneyAmount }) {
  const { c } = useTheme()
  const { id, name, currency } = account
  return (
    <Pressable
      role="button"
      aria-label={`${name}، ${pfMoneyText(balance, currency)}`}
      onPress={() => router.push({ pathname: '/personal/account/[id]', params: { id } })}
      style={({ pressed }) => [
        styles.card,
        { backgroundColor: pressed ? c.cardAlt : c.card, borderColor: c.ruleSoft },
      ]}
    >
      <PfTile icon={accountIcon(account)} size={34} />
      <Text size={12.5} numberOfLines={1} tone={c.inkSoft}>
        {name}
      </Text>
      <PfMoney value={balance} currency={currency} size={16} tone={balance < 0 ? c.debt : c.ink} />
    </Pressable>
  )
}

/**
 * Used twice with opposite signs: the margin of -16 widens the strip beyond its parent on both
 * sides, and the padding of 16 brings the first card back in line with the title. Cards can so
 * scroll through to the outer edge. Changing one without the other would shift the row.
 */
const PAGE_INSET = 16

/**
 * `added` comes after `card` in the style list, so its dashed border of 1 replaces the hairline,
 * while the least width, the padding and the radius carry over.
 */
const styles = StyleSheet.create({
  strip: { marginHorizontal: -PAGE_INSET },
  cards: { gap: 10, paddingHorizontal: PAGE_INSET },
  card: {
    minWidth: 132,
    gap: 4,
    padding: 12,
    borderWidth: StyleSheet.hairlineWidth,
    borderRadius: 18,
  },
  added: { alignItems: 'center', justifyContent: 'center', borderWidth: 1, borderStyle: 'dashed' },
  pressed: { opacity: 0.6 },
})
