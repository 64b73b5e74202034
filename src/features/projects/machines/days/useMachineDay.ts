import { useRef, useState } from 'react'

import {
  logEquipmentHours,
  markEquipmentDay,
  unmarkEquipmentDay,
} from '@/books/projects/machines/machineDays'
import type { EquipmentDay, Machine } from '@/core/projects/machines/equipment'
import type { RecordId } from '@/core/records/record'
import type { IsoDay } from '@/core/values/days'
import { parseFilled, toDecimalString } from '@/core/values/money'
import { parseQty } from '@/core/values/typedNumbers'
import { useFinishOnLeave } from '@/features/projects/daybook/useFinishOnLeave'
import { useSetting } from '@/store/views/settings'
import { refusalText } from '@/ui/notices/refusals'

export type MachineOnDay = {
  readonly machine: Machine
  readonly projectId: RecordId
  readonly day: IsoDay
  /** Its work on that day, on whichever project. */
  readonly mark: EquipmentDay | undefined
}

/** The tap that leaves the field of the hours often lands on the box that they have just ticked. */
const SAME_TAP_MS = 500

/** A machine's day as it is typed. What stands in a field is written when the field is left. */
export function useMachineDay({ machine, projectId, day, mark }: MachineOnDay) {
  const decimals = useSetting('decimals')
  const [typedPrice, setPrice] = useState<string>()
  const [typedHours, setHours] = useState<string>()
  const [chosenHalf, chooseHalf] = useState<boolean>()
  const [unticked, setUnticked] = useState<EquipmentDay>()
  const [error, setError] = useState<string>()
  const hoursWrittenAt = useRef(0)

  const here = mark?.projectId === projectId ? mark : undefined
  // Unticked by mistake, the machine gets its hours and its price back with the next tick.
  const last = mark ?? unticked
  const storedPrice = last?.rate ?? machine.dailyRate
  const price = typedPrice ?? toDecimalString(storedPrice, decimals)
  const isHalf = chosenHalf ?? last?.share === 0.5

  const write = async (change: () => Promise<unknown>) => {
    setError(undefined)
    try {
      await change()
      setPrice(undefined)
      chooseHalf(undefined)
    } catch (failure) {
      setError(refusalText(failure))
    }
  }

  /** An emptied field is no price of nothing. */
  const readPrice = () => (price.trim() ? parseFilled(price, decimals, storedPrice) : storedPrice)

  const markHere = (half = isHalf) => {
    const rate = readPrice()
    const hourlyRate = rate === unticked?.rate ? unticked.hourlyRate : undefined
    const kept = mark ? {} : { hours: unticked?.hours, meter: unticked?.meter, hourlyRate }
    const share = half ? 0.5 : undefined
    return write(async () => {
      await markEquipmentDay({ machine, projectId, date: day, rate, share, note: last?.note, ...kept })
      setUnticked(undefined)
    })
  }

  /** Whether there were new ones to write. */
  const finishHours = () => {
    const hours = parseQty(typedHours)
    const areNew = Boolean(typedHours?.trim()) && hours !== here?.hours
    setHours(undefined)
    if (areNew) {
      hoursWrittenAt.current = Date.now()
      write(() => logEquipmentHours({ machine, projectId, date: day, hours, note: last?.note }))
    }
    return areNew
  }

  /** Before the machine is ticked, its price only waits for that. */
  const finishPrice = () => {
    if (!price.trim()) setPrice(undefined)
    if (here && readPrice() !== storedPrice) markHere()
  }

  useFinishOnLeave(() => {
    finishHours()
    finishPrice()
  })

  return {
    isHere: here !== undefined,
    /** Given where they made the price, which then cannot be typed. */
    pricedBy:
      here?.hours !== undefined && here.hourlyRate !== undefined
        ? { hours: here.hours, hourlyRate: here.hourlyRate }
        : undefined,
    price,
    setPrice,
    finishPrice,
    hours: typedHours ?? String((here ?? unticked)?.hours ?? ''),
    setHours,
    finishHours,
    isHalf,
    chooseHalf: (half: boolean) => (here ? markHere(half) : chooseHalf(half)),
    tick() {
      if (finishHours() || Date.now() - hoursWrittenAt.current < SAME_TAP_MS) return
      if (!here) return markHere()
      setUnticked(here)
      return write(() => unmarkEquipmentDay(here.id))
    },
    error,
  }
}
