/*
 * Shows the net worth as a card that opens a sheet explaining it. The card holds whether the sheet
 * is open, while card and sheet each read the net worth from the store, so no figure is passed
 * between them.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

import { MissingRates } from '@/features/personal/pieces/MissingRates'
import { FittedPfMoney } from '@/features/personal/pieces/PfMoney'
import { useNetWorth, usePersonalCurrencies } from '@/store/views/personal'
import { LineIcon } from '@/ui/icons/LineIcon'
import { NoticeCard } from '@/ui/panels/NoticeCard'
import { Muted } from '@/ui/text/Muted'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { WorthSheet, worthWords } from './WorthSheet'

/** What the user owns, less what he owes. A tap tells how it is made up. */
export function WorthCard() {
  const { c } = useTheme()
  const { home } = usePersonalCurrencies()
  const worth = useNetWorth()
  const [isExplained, setExplained] = useState(false)
  // Until the net worth is known, the card, the notice on missing rates and the sheet all stay
  // away.
  if (!worth) return null
  // The figure goes without its sign: a total of -300 shows as 300 in the debt colour, under words
  // saying that more is owed than owned.
  return (
    <>
      <NoticeCard icon="wallet" onPress={() => setExplained(true)}>
        <View style={styles.words}>
          <Muted size={12}>{worthWords(worth.total)}</Muted>
          <FittedPfMoney
            value={Math.abs(worth.total)}
            currency={home}
            size={22}
            tone={worth.total < 0 ? c.debt : c.ink}
          />
        </View>
        <LineIcon name="forward" color={c.muted} />
      </NoticeCard>
      <MissingRates codes={worth.missing} />
      <WorthSheet visible={isExplained} onClose={() => setExplained(false)} />
    </>
  )
}

const styles = StyleSheet.create({ words: { flex: 1 } })
