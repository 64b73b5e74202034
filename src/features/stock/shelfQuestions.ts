/**
 * Asks what is on the shelf where somebody had counted it since an old paper was written, and found just what the paper says from
 * now on. Several documents may be deleted at once: what they tell is asked together.
 */
import { type FoundDifference, onFoundDifferences } from '@/books/stock/foundDifferences'
import { leaveAsFound } from '@/books/stock/settleCounts'
import { withUnit } from '@/core/catalogue/unitWords'
import { groupBy, NO_ROWS } from '@/core/records/lists'
import { isolate } from '@/core/values/arabicText'
import { counted, NOUNS } from '@/core/values/counted'
import { DAY_MS, type IsoDay, isoDay } from '@/core/values/days'
import { sumOf } from '@/core/values/numbers'
import { type Quantity, roundQty } from '@/core/values/units'
import { showAlert } from '@/platform/device/alerts'
import { storedRow } from '@/store/state/snapshot'
import { keepOnTill } from '@/store/till/kept'
import { productNow } from '@/store/views/kept/products'
import { alertRefusal } from '@/ui/notices/refusals'

/** More would push the answers off a small screen. */
const MOST_NAMED = 3

/** Those without an answer, or whose answer has yet to be carried out: the app may be closed before. */
const open = keepOnTill('shelves', (stored) => (stored ?? NO_ROWS) as readonly FoundDifference[])

type Answer = 'moved' | 'asFound'

type Said = Pick<FoundDifference, 'moveIds'> & { readonly answer: Answer }

type Answers = { readonly on: IsoDay; readonly said: Readonly<Record<string, Said>> }

/** Those of today, by what he had looked at: a phone closes the app whenever it needs the room. */
const answers = keepOnTill('shelfAnswers', (stored) => stored as Answers | undefined)

const answersOfToday = () => {
  const { on, said } = answers.read() ?? {}
  return on === isoDay() ? said : undefined
}

/** Begins with what was left open, so the stock has to be there. Gives what ends it. */
export function askAboutShelves(): () => void {
  let isAsking = false
  let hasEnded = false
  const lookOf = (difference: FoundDifference) => {
    const { productId, foundAt, isOfNow = false } = difference
    const looked = isOfEarlierDay(difference) ? dayFound(difference) : `${productId} ${foundAt}`
    // When he has sold says nothing of when he sent goods back, or threw some away.
    return `${looked} ${isOfNow} ${moveOf(difference)?.reason}`
  }
  // Whoever types yesterday's sales out of a notebook says it once, and not at each of them. So does who sells on after a count.
  const answerTo = (difference: FoundDifference) => {
    const said = difference.isNew ? answersOfToday()?.[lookOf(difference)] : undefined
    // Whoever was wrong deletes the paper, and types it anew.
    return said && isThere(said) ? said.answer : undefined
  }
  const remember = (found: readonly FoundDifference[], answer: Answer) => {
    // What he forgot to write today says nothing of his next sale.
    const told = found.filter(({ isNew, isOfNow }) => isNew && !(isOfNow && answer === 'asFound'))
    const said = told.map((difference) => [lookOf(difference), { answer, moveIds: difference.moveIds }])
    answers.write({ on: isoDay(), said: { ...answersOfToday(), ...Object.fromEntries(said) } })
  }
  const leave = (found: readonly FoundDifference[]) =>
    leaveAsFound(found).catch((error) => alertRefusal(error, 'تعذّر حفظ الكمية'))

  function ask(): void {
    if (isAsking || hasEnded) return
    const left = open.read().filter(isThere)
    // What he has said already is carried out first, and nobody is asked.
    const first = left.find(answerTo) ?? left[0]
    if (!first) {
      open.write(undefined)
      return
    }
    const known = answerTo(first)
    const found = left.filter((each) => answerTo(each) === known && haveOneAnswer(first, each))
    const asked = new Set(found.flatMap(({ moveIds }) => moveIds))
    const carryOut = async (answer?: Answer) => {
      if (answer === 'asFound') await leave(found)
      isAsking = false
      open.write(open.read().filter(({ moveIds }) => !moveIds.some((id) => asked.has(id))))
      ask()
    }
    isAsking = true
    const question = known ? undefined : questionOf(found)
    if (!question) {
      carryOut(known)
      return
    }
    const answerWith = (answer: Answer) => ({
      text: question[answer],
      onPress() {
        remember(found, answer)
        carryOut(answer)
      },
    })
    // Whoever gets his money back is standing there with the goods, and a hurried thumb takes the first answer.
    const isBackNow = first.isOfNow && moveOf(first)?.reason === 'return'
    const likelyFirst: readonly Answer[] = isBackNow ? ['moved', 'asFound'] : ['asFound', 'moved']
    showAlert({
      title: question.title,
      message: question.message,
      needsAnswer: true,
      buttons: likelyFirst.map(answerWith),
    })
  }

  const end = onFoundDifferences((found) => {
    open.write([...open.read(), ...found])
    ask()
  })
  ask()
  return () => {
    hasEnded = true
    end()
  }
}

const isThere = ({ moveIds }: Pick<FoundDifference, 'moveIds'>) =>
  moveIds.some((id) => storedRow('stockMoves', id))

const dayFound = ({ foundAt }: FoundDifference) => isoDay(Date.parse(foundAt))

const moveOf = ({ moveIds }: FoundDifference) => storedRow('stockMoves', moveIds[0] ?? '')

/** What is as old as a notebook has one answer for all that was counted on a later day. */
const isOfEarlierDay = (difference: FoundDifference) =>
  (moveOf(difference)?.date ?? '') < dayFound(difference)

const HOUR_MS = DAY_MS / 24

/**
 * What was typed late may have gone between two counts, after one and before the other: flour that was counted in the morning went into
 * the bread that was counted in the evening.
 */
function haveOneAnswer(one: FoundDifference, other: FoundDifference): boolean {
  if (!one.isNew || !other.isNew) return true
  const apart = Math.abs(Date.parse(one.foundAt) - Date.parse(other.foundAt))
  return dayFound(one) === dayFound(other) && (isOfEarlierDay(one) || apart < HOUR_MS)
}

/** A repair is billed long after its part was taken: only when the goods moved tells what is there. */
const WHY = 'عددت الرف من قبل، أو كتبت كميته. فمتى خرجت البضاعة منه أو رجعت إليه؟'

function questionOf(found: readonly FoundDifference[]) {
  const shelves = [...groupBy(found, ({ productId }) => productId)].flatMap(([id, differences]) => {
    const product = productNow(id)
    const gain = sumOf(differences, (difference) => difference.gain)
    if (!product || roundQty(gain) === 0) return []
    const told = (qty: Quantity) => withUnit(qty, product)
    return { name: product.name, moved: told(product.stock), asFound: told(product.stock - gain) }
  })
  const [first] = shelves
  if (!first) return undefined
  if (shelves.length === 1) {
    const { name, asFound, moved } = first
    return {
      title: `كم من «${name}» على الرف الآن؟`,
      message: `${WHY} إن كان ذلك قبل العدّ، أو كان ما كتبته تصحيحًا للدفتر فقط، فعليه ${asFound}. وإن كان بعده، فعليه ${moved}.`,
      asFound: `${asFound}، حسب العدّ`,
      moved: `${moved}، تحركت بعد العدّ`,
    }
  }
  const named = shelves
    .slice(0, MOST_NAMED)
    .map(
      ({ name, asFound, moved }) => `«${isolate(name)}»: ${asFound} حسب العدّ، أو ${moved} إن تحركت بعد العدّ.`,
    )
  const others = shelves.length - named.length
  if (others > 0) named.push(`وكذلك ${counted(others, NOUNS.product)} معها.`)
  return {
    title: 'كم على الرف الآن؟',
    message: [WHY, ...named].join('\n'),
    asFound: 'حسب العدّ',
    moved: 'تحركت بعد العدّ',
  }
}
