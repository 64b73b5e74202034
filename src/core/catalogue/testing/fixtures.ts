/** Complete styles and promotions for tests. A test states only the fields it is about. */
import type { Promotion } from '@/core/catalogue/promotions'
import type { ProductStyle } from '@/core/catalogue/styles'

const CREATED_AT = '2024-05-01T08:00:00.000Z'

export function aStyle(fields: Partial<ProductStyle> = {}): ProductStyle {
  return {
    id: 'style',
    name: 'قميص كتان',
    sizes: ['M'],
    colours: [],
    variants: [{ productId: 'product', size: 'M' }],
    createdAt: CREATED_AT,
    ...fields,
  }
}

export function aPromotion(fields: Partial<Promotion> = {}): Promotion {
  return {
    id: 'promotion',
    name: 'تخفيضات الصيف',
    pct: 20,
    from: '2024-05-01',
    to: '2024-05-31',
    scope: { all: true },
    createdAt: CREATED_AT,
    ...fields,
  }
}
