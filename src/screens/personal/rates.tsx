/*
 * Draws the rates of the personal pages, with no parameters read.
 */
import { RatesScreen } from '@/features/personal/rates/RatesScreen'

export default function PersonalRatesRoute() {
  return <RatesScreen />
}
