/**
 * Operations that decide by what the books hold (a free number, credit left, goods still to return) run one
 * after another. Started together, as by a double tap, each would decide before the other had written.
 */
import { LedgerRefusal } from '@/core/values/refusal'
import { shopUid } from '@/store/writes/paths'
import { timesOvertaken, whenKeptOnDevice } from '@/store/writes/tracking'

const BUSINESS_CHANGED = 'فُتح نشاط آخر قبل أن يكتمل هذا. ارجع إلى النشاط الأول وأعد المحاولة.'

/** For work that goes on over time: gives the check that fails it once another business has been opened. */
export function pinBusiness(): () => void {
  const shop = shopUid()
  return () => {
    if (shopUid() !== shop) throw new LedgerRefusal(BUSINESS_CHANGED)
  }
}

/** A line of its own, for work that is asked for from inside a turn of another line. */
export function newLine(): <Result>(work: () => Promise<Result>) => Promise<Result> {
  let lastTurn: Promise<unknown> = Promise.resolve()
  return (work) => {
    const assertSameBusiness = pinBusiness()
    const turn = lastTurn.then(() => {
      assertSameBusiness()
      return work()
    })
    lastTurn = turn.catch(() => undefined)
    return turn
  }
}

const mainLine = newLine()

let assertGoesOn: () => void = () => undefined

/** Fails where the running operation must write nothing more, as in another business than the one in which it began. */
export function assertTurnGoesOn(): void {
  assertGoesOn()
}

/**
 * Runs the work when all earlier turns have ended. Work that asks for a turn of its own would wait for ever.
 * The device is waited for once, at the end, so that it stores the writes of one operation together.
 */
export async function inTurn<Result>(work: () => Promise<Result>): Promise<Result> {
  const result = await mainLine(async () => {
    assertGoesOn = pinBusiness()
    try {
      return await work()
    } finally {
      assertGoesOn = () => undefined
    }
  })
  await whenKeptOnDevice()
  return result
}

class Overtaken extends Error {}

/**
 * In its turn, for what any phone does by itself, step by step, as soon as it notices. Once another was first with a step, the books lack
 * both that and what this phone had made of it, until they hear of the other. So the work ends there, and the next run does the rest.
 */
export async function untilOvertaken<Result>(work: () => Promise<Result>): Promise<Result | undefined> {
  const assertBefore = assertGoesOn
  const before = timesOvertaken()
  assertGoesOn = () => {
    assertBefore()
    if (timesOvertaken() > before) throw new Overtaken()
  }
  try {
    return await work()
  } catch (error) {
    if (error instanceof Overtaken) return undefined
    throw error
  } finally {
    assertGoesOn = assertBefore
  }
}

/** A turn of nothing but such work. */
export const inRun = <Result>(work: () => Promise<Result>): Promise<Result | undefined> =>
  inTurn(() => untilOvertaken(work))
