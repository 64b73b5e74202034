/**
 * Asks what is on the shelf where somebody had counted it since an old paper was written, and found just what the paper says from
 * now on. Several documents may be deleted at once: what they tell is asked together.
 */
import { type FoundDifference, onFoundDifferences } from '@/books/stock/foundDifferences'
import { leaveAsFound } from '@/books/stock/settleCounts'
import { roundStock } from '@/core/catalogue/product'
import { inParts } from '@/core/catalogue/unitWords'
import { groupBy, NO_ROWS } from '@/core/records/lists'
import { counted, NOUNS } from '@/core/values/counted'
import { sumOf } from '@/core/values/numbers'
import { type Quantity, roundQty } from '@/core/values/units'
import { showAlert } from '@/platform/device/alerts'
import { storedRow } from '@/store/state/snapshot'
import { keepOnTill } from '@/store/till/kept'
import { productNow } from '@/store/views/kept/products'
import { alertRefusal } from '@/ui/notices/refusals'

/** More would push the answers off a small screen. */
const MOST_NAMED = 3

/** Those without an answer: the app may be closed before there is one. */
const open = keepOnTill('shelves', (stored) => (stored ?? NO_ROWS) as readonly FoundDifference[])

/** Begins with what was left open, so the stock has to be there. Gives what ends it. */
export function askAboutShelves(): () => void {
  let isAsking = false
  let hasEnded = false
  // Whoever types yesterday's sales out of a notebook says it once, and not at each of them.
  const moved = new Set<string>()
  const lookOf = ({ productId, foundAt }: FoundDifference) => `${productId} ${foundAt}`
  const isOpen = (difference: FoundDifference) =>
    difference.moveIds.some((id) => storedRow('stockMoves', id)) &&
    !(difference.isNew && moved.has(lookOf(difference)))

  function ask(): void {
    if (isAsking || hasEnded) return
    const found = open.read().filter(isOpen)
    const question = questionOf(found)
    isAsking = question !== undefined
    if (!question) {
      open.write(undefined)
      return
    }
    const asked = new Set(found.flatMap(({ moveIds }) => moveIds))
    const goOn = () => {
      isAsking = false
      open.write(open.read().filter(({ moveIds }) => !moveIds.some((id) => asked.has(id))))
      ask()
    }
    const leave = () => leaveAsFound(found).catch((error) => alertRefusal(error, 'تعذّر حفظ الكمية'))
    showAlert({
      title: question.title,
      message: question.message,
      needsAnswer: true,
      buttons: [
        { text: question.asFound, onPress: () => leave().then(goOn) },
        {
          text: question.moved,
          onPress() {
            for (const difference of found) moved.add(lookOf(difference))
            goOn()
          },
        },
      ],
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

const WHY = 'عددت الرف في هذا التاريخ أو بعده، ووجدت فرقًا.'

function questionOf(found: readonly FoundDifference[]) {
  const shelves = [...groupBy(found, ({ productId }) => productId)].flatMap(([id, differences]) => {
    const product = productNow(id)
    const gain = sumOf(differences, (difference) => difference.gain)
    if (!product || roundQty(gain) === 0) return []
    const told = (qty: Quantity) => inParts(qty, product) ?? roundStock(qty)
    return { name: product.name, moved: told(product.stock), asFound: told(product.stock - gain) }
  })
  const [first] = shelves
  if (!first) return undefined
  if (shelves.length === 1) {
    const { name, asFound, moved } = first
    return {
      title: `كم من «${name}» على الرف الآن؟`,
      message: `${WHY} إن كان ما كتبته الآن تصحيحًا للدفتر فقط، فعليه ${asFound}. وإن خرجت بضاعة أو رجعت بعد العدّ، فعليه ${moved}.`,
      asFound: `${asFound}، تصحيح فقط`,
      moved: `${moved}، تحركت البضاعة`,
    }
  }
  const named = shelves
    .slice(0, MOST_NAMED)
    .map(({ name, asFound, moved }) => `«${name}»: ${asFound} إن كان تصحيحًا فقط، أو ${moved}.`)
  const others = shelves.length - named.length
  if (others > 0) named.push(`وكذلك ${counted(others, NOUNS.product)} معها.`)
  return {
    title: 'كم على الرف الآن؟',
    message: [WHY, ...named].join('\n'),
    asFound: 'تصحيح فقط',
    moved: 'تحركت البضاعة',
  }
}
