/*
 * Lists the claims of a contract in the order they are given, with a link to the page of each and,
 * for those who may manage, a link to delete it. Nothing is sorted or loaded here: the caller
 * passes the claims. Deletions go through a single submit, so the rows share one busy state and
 * one error text below the list.
 */
import { router } from 'expo-router'
import { StyleSheet, View } from 'react-native'

import { deleteSubClaim } from '@/books/projects/subcontracts/subClaims'
import type { SubClaim } from '@/core/projects/subcontracts/subClaims'
import { formatDayShort } from '@/core/values/days'
import { formatMoney, type MoneyAmount } from '@/core/values/money'
import { useSetting } from '@/store/views/settings'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { TextLink } from '@/ui/forms/TextLink'
import { useSubmit } from '@/ui/forms/useSubmit'
import { refusalText } from '@/ui/notices/refusals'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'

/** What a subcontractor has claimed under one contract, the oldest first. */
export function SubClaims({ claims, mayManage }: { claims: readonly SubClaim[]; mayManage: boolean }) {
  const { c } = useTheme()
  const decimals = useSetting('decimals')
  const money = (amount: MoneyAmount) => formatMoney(amount, decimals)
  // One submit for the whole list: while one claim is being deleted, the delete links of the
  // others are disabled too.
  const { isBusy, error, submit } = useSubmit((failure) => refusalText(failure, 'تعذّر الحذف. حاول مجددًا.'))
  // Must stay below the hooks, since the list may become empty between renders and React needs the
  // same hooks in the same order.
  if (claims.length === 0) return null
  // A claim without a reference is named by its place: the third in the list, at index 2, reads as
  // number 3. That place moves up when an earlier claim is deleted, while a typed reference stays.
  // The held part is left out when it is 0.
  return (
    <View style={styles.claims}>
      {claims.map(({ id, ref, date, gross, retention }, place) => (
        <View key={id} style={[styles.claim, { borderColor: c.ruleSoft }]}>
          <Text bold size={14}>{`مستخلص ${ref || place + 1} · ${formatDayShort(date)}`}</Text>
          <Muted size={12.5}>
            {retention > 0 ? `أعمال ${money(gross)} · محجوز ${money(retention)}` : `أعمال ${money(gross)}`}
          </Muted>
          <View style={styles.links}>
            <TextLink
              label="اطبع المستخلص"
              onPress={() => router.push({ pathname: '/subclaim/[id]', params: { id } })}
            />
            {mayManage && (
              <TextLink
                label="احذف المستخلص"
                tone="debt"
                disabled={isBusy}
                onPress={() => submit(() => deleteSubClaim(id))}
              />
            )}
          </View>
        </View>
      ))}
      <RefusalNote text={error} />
    </View>
  )
}

const styles = StyleSheet.create({
  claims: { paddingHorizontal: 14, paddingBottom: 12 },
  claim: { gap: 4, paddingVertical: 10, borderTopWidth: StyleSheet.hairlineWidth },
  links: { flexDirection: 'row', flexWrap: 'wrap', columnGap: 20, rowGap: 8, marginTop: 4 },
})
