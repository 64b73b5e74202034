/** What one product's goods cost on the sites where they are, as its moves are replayed. */
import { byId } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { unitsNow, unitsTruly } from '@/core/stock/recounts'
import type { CostedMove, GoodsAway } from '@/core/stock/valuation'
import { roundQty } from '@/core/values/units'
import { returnUnitCost } from './siteIssueLines'
import { moveValue, type SiteHeldItem, type SiteIssueLists } from './siteMaterials'

export function goodsOnSites(productId: RecordId, { siteIssues, stockMoves }: SiteIssueLists): GoodsAway {
  const sites = new Map<RecordId, Pick<SiteHeldItem, 'qty' | 'value'>>()
  const siteOf = ({ siteIssueId = '' }: CostedMove) => byId(siteIssues).get(siteIssueId)?.projectId
  const heldOn = (site: RecordId) => sites.get(site) ?? { qty: 0, value: 0 }
  /** How many each truly is, in the unit of its place: more than one where its pack turned out to hold more. */
  const piecesIn = (move: CostedMove) => {
    const goods = { ...move, productId }
    return unitsTruly(goods, stockMoves) / unitsNow(goods, stockMoves)
  }
  return {
    costBack: (move) => {
      const site = move.qty > 0 ? siteOf(move) : undefined
      if (!site) return undefined
      const held = heldOn(site)
      // Where those that had gone there turn out never to have done so, these keep their cost.
      return held.qty > 0 ? returnUnitCost(held) * piecesIn(move) : (move.unitCost ?? 0)
    },
    note: (move) => {
      const { recount } = move
      // From here on they come back in the new unit.
      if (recount) for (const [id, held] of sites) sites.set(id, { ...held, qty: held.qty * recount.units })
      const site = siteOf(move)
      if (!site) return
      const { qty, value } = heldOn(site)
      sites.set(site, { qty: roundQty(qty - move.qty * piecesIn(move)), value: value - moveValue(move) })
    },
  }
}
