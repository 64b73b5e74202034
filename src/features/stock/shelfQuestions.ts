/**
 * Asks what is on the shelf where somebody had counted it since an old paper was written, and found just what the paper says from
 * now on. Several documents may be deleted at once: what they tell is asked together.
 */
import { type FoundDifference, onFoundDifferences } from '@/books/stock/foundDifferences'
import { leaveAsFound } from '@/books/stock/settleCounts'
import { roundStock } from '@/core/catalogue/product'
import { inParts } from '@/core/catalogue/unitWords'
import { groupBy, NO_ROWS } from '@/core/records/lists'
import { sumOf } from '@/core/values/numbers'
import { type Quantity, roundQty } from '@/core/values/units'
import { showAlert } from '@/platform/device/alerts'
import { productNow } from '@/store/views/kept/products'
import { alertRefusal } from '@/ui/notices/refusals'

/** More would push the answers off a small screen. */
const MOST_NAMED = 3

/** Gives what ends it. */
export function askAboutShelves(): () => void {
  let waiting: readonly FoundDifference[] = NO_ROWS
  let isAsking = false
  // Whoever types yesterday's sales out of a notebook says it once, and not at each of them.
  const moved = new Set<string>()
  const lookOf = ({ productId, foundAt }: FoundDifference) => `${productId} ${foundAt}`

  function ask(): void {
    const found = waiting.filter((difference) => !difference.isNew || !moved.has(lookOf(difference)))
    waiting = NO_ROWS
    const question = questionOf(found)
    isAsking = question !== undefined
    if (!question) return
    const leave = () => leaveAsFound(found).catch((error) => alertRefusal(error, 'تعذّر حفظ الكمية'))
    showAlert({
      title: question.title,
      message: question.message,
      needsAnswer: true,
      buttons: [
        { text: question.asFound, onPress: () => leave().then(ask) },
        {
          text: question.moved,
          onPress() {
            for (const difference of found) moved.add(lookOf(difference))
            ask()
          },
        },
      ],
    })
  }

  return onFoundDifferences((found) => {
    waiting = [...waiting, ...found]
    if (!isAsking) ask()
  })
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
  return {
    title: 'كم على الرف الآن؟',
    message: [WHY, ...named].join('\n'),
    asFound: 'تصحيح فقط',
    moved: 'تحركت البضاعة',
  }
}
