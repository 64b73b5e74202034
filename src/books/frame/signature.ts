/** By which device a stock move was written, so that others can tell later what they had not heard of. */
import type { StockMove } from '@/core/stock/stockMove'
import { thisDevice } from '@/store/base/thisDevice'
import { inContact } from '@/store/sync/progress'
import { clockBehind, serverTime } from '@/store/sync/serverClock'
import { haveArrived } from './arrival'

/** Enough to tell the phones of a business apart: it stands on every move. */
const DEVICE_LETTERS = 8

export const ownDevice = () => thisDevice().slice(-DEVICE_LETTERS)

export const signatureNow = (
  writtenAt = clockBehind() ? serverTime() : undefined,
): Pick<StockMove, 'device' | 'offline' | 'writtenAt'> => ({
  device: ownDevice(),
  offline: !(inContact() && haveArrived('stockMoves')) || undefined,
  writtenAt,
})
