/**
 * Asks what is on the shelf where somebody had counted it since an old paper was written, and found just what the paper says from
 * now on. Several documents may be deleted at once: what they tell is asked together.
 */
import { type FoundDifference, onFoundDifferences } from '@/books/stock/foundDifferences'
import { leaveAsFound } from '@/books/stock/settleCounts'
import { groupBy, NO_ROWS } from '@/core/records/lists'
import { sumOf } from '@/core/values/numbers'
import { roundQty } from '@/core/values/units'
import { showAlert } from '@/platform/device/alerts'
import { productNow } from '@/store/views/kept/products'
import { alertRefusal } from '@/ui/notices/refusals'

/** More would push the answers off a small screen. */
const MOST_NAMED = 3

/** Gives what ends it. */
export function askAboutShelves(): () => void {
  let waiting: readonly FoundDifference[] = NO_ROWS
  let isAsking = false

  function ask(): void {
    const found = waiting
    waiting = NO_ROWS
    const question = questionOf(found)
    isAsking = question !== undefined
    if (!question) return
    const { title, message, asFound, moved } = question
    const leave = () => leaveAsFound(found).catch((error) => alertRefusal(error, 'تعذّر حفظ الكمية'))
    showAlert({
      title,
      message,
      buttons: [
        { text: asFound, onPress: () => leave().then(ask) },
        { text: moved, onPress: ask },
      ],
      onDismiss: ask,
    })
  }

  return onFoundDifferences((found) => {
    waiting = [...waiting, ...found]
    if (!isAsking) ask()
  })
}

function questionOf(found: readonly FoundDifference[]) {
  const shelves = [...groupBy(found, ({ productId }) => productId)].flatMap(([id, differences]) => {
    const product = productNow(id)
    const gain = sumOf(differences, (difference) => difference.gain)
    return product && roundQty(gain) !== 0
      ? { name: product.name, moved: product.stock, asFound: roundQty(product.stock - gain) }
      : []
  })
  const [first] = shelves
  if (!first) return undefined
  const why =
    'عددت الرف بعد هذا المستند ووجدت فرقًا. إن كان تغييرك تصحيحًا لما كُتب، فالكمية كما عددتها. وإن تحركت البضاعة بعد العدّ، فاختر الكمية الأخرى.'
  if (shelves.length === 1) {
    const { name, asFound, moved } = first
    return {
      title: `كم بقي من «${name}» على الرف؟`,
      message: why,
      asFound: `${asFound}، كما عددته`,
      moved: `${moved}`,
    }
  }
  const named = shelves
    .slice(0, MOST_NAMED)
    .map(({ name, asFound, moved }) => `«${name}»: ${asFound} كما عددته، أو ${moved}`)
  return {
    title: 'كم بقي على الرف؟',
    message: [...named, why].join('\n'),
    asFound: 'كما عددتها',
    moved: 'تحركت البضاعة بعد العدّ',
  }
}
