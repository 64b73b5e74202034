import { writtenRate } from '@/core/money/currencies'
import { rateSlippedFrom } from '@/core/purchases/slippedRate'
import { useData } from '@/store/state/snapshot'
import { Hint } from '@/ui/forms/Hint'
import { useIsTyped } from '@/ui/forms/useIsTyped'
import { useTheme } from '@/ui/theme/ThemeProvider'

/** Names the last rate beneath one whose point or a digit must have slipped. `id` is that of the bill on which it stands, if it is one. */
export function SlippedRate({ id, currency, rate }: Parameters<typeof rateSlippedFrom>[0]) {
  const { c } = useTheme()
  const isTyped = useIsTyped(String(rate))
  const last = useData(({ purchases }) => rateSlippedFrom({ id, currency, rate }, purchases))
  if (!isTyped || !last) return null
  return <Hint tone={c.warn}>{`كان السعر ${writtenRate(last)} في آخر فاتورة بهذه العملة.`}</Hint>
}
