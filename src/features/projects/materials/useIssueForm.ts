/** Goods on their way to a site or back, as they are typed, and their saving. */
import { useMemo } from 'react'

import { saveSiteIssue } from '@/books/projects/siteIssues'
import { type PackSize, qtyOfPacks } from '@/core/catalogue/packs'
import type { Product } from '@/core/catalogue/product'
import { siteIssueProblem } from '@/core/projects/site/siteIssueLines'
import type { IssueDirection, SiteHeldItem } from '@/core/projects/site/siteMaterials'
import { byId, NO_ROWS, type Rows } from '@/core/records/lists'
import { newId, type RecordId } from '@/core/records/record'
import { formatCount } from '@/core/values/counted'
import { isoDay } from '@/core/values/days'
import { roundHalfUp, sumOf } from '@/core/values/numbers'
import { parseQty } from '@/core/values/typedNumbers'
import { useProducts } from '@/store/views/lists'
import { useSubmit } from '@/ui/forms/useSubmit'
import { useTypedFields } from '@/ui/forms/useTypedFields'

export type IssueFormProps = {
  project: { readonly id: RecordId; readonly name: string }
  direction: IssueDirection
  /** What is on the site now. */
  held: readonly SiteHeldItem[]
  onDone: () => void
}

export type TypedLine = {
  readonly key: string
  readonly productId?: RecordId
  readonly qty: string
  /** What the quantity counts, where that is not the product's own unit. */
  readonly pack?: PackSize
}

const blankLine = (): TypedLine => ({ key: newId(), qty: '' })

export function useIssueForm({ project, direction, held, onDone }: IssueFormProps) {
  const products = useProducts()
  const goods = useGoods(direction, held, products)
  const { fields, type, isTyped, id } = useTypedFields(
    () => ({ lines: [blankLine()], date: isoDay(), note: '' }),
    `site ${direction} ${project.id}`,
  )
  const { lines, date, note } = fields
  const { isBusy, error, setError, submit } = useSubmit()

  const asked = lines.map(({ productId, qty, pack }) => {
    const { name = 'الصنف', unitCost = 0 } = goods.find((option) => option.productId === productId) ?? {}
    return { productId, qty: qtyOfPacks(parseQty(qty), pack ?? { per: 1 }), pack, name, unitCost }
  })
  const save = () => {
    const problem = siteIssueProblem(direction, asked, held, products)
    if (problem) return setError(problem)
    return submit(async () => {
      await saveSiteIssue({ id, projectId: project.id, direction, lines: asked, date, note })
      onDone()
    })
  }

  return {
    goods,
    lines,
    date,
    note,
    type,
    isTyped,
    changeLine: (key: string, change: Partial<TypedLine>) =>
      type({ lines: lines.map((line) => (line.key === key ? { ...line, ...change } : line)) }),
    removeLine: (key: string) => type({ lines: lines.filter((line) => line.key !== key) }),
    addLine: () => type({ lines: [...lines, blankLine()] }),
    /** At today's cost. A sending that is dated back takes the cost of its own day. */
    cost: sumOf(asked, ({ qty, unitCost }) => (qty > 0 ? roundHalfUp(qty * unitCost) : 0)),
    isBusy,
    error,
    save,
  }
}

/** What may be chosen: of the store's goods all whose stock is kept, of the site's those that are there. */
function useGoods(direction: IssueDirection, held: readonly SiteHeldItem[], products: Rows<Product>) {
  return useMemo(() => {
    if (direction === 'back') {
      return held.map(({ productId, name, qty, value }) => ({
        productId,
        name,
        product: byId(products).get(productId),
        detail: `في الموقع ${formatCount(qty)}`,
        unitCost: value / qty,
      }))
    }
    return (products ?? NO_ROWS)
      .filter(({ trackStock }) => trackStock)
      .map((product) => ({
        productId: product.id,
        name: product.name,
        product,
        detail: `في المخزن ${formatCount(product.stock)}`,
        unitCost: product.costPrice,
      }))
  }, [direction, held, products])
}
