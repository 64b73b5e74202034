/*
 * Builds the four tiles that start a loan movement. Each pushes the loan route for its kind and
 * passes the person along, if there is one.
 */
import { router } from 'expo-router'

import type { TileAction } from '@/features/personal/pieces/ActionTiles'
import { ICON_OF_KIND } from '@/features/personal/pieces/txnLook'
import { loanHref } from '@/features/personal/rowActions/openRecord'

/**
 * This order is the order of the tiles, and both label tables must have an entry for each kind.
 */
const KINDS = ['lend', 'collect', 'borrow', 'repay'] as const

const WITH_ANYBODY = { lend: 'سلّفت', collect: 'ردّ لي', borrow: 'استلفت', repay: 'رددت' } as const
const WITH_HIM = { lend: 'سلّفته', collect: 'ردّ لي', borrow: 'استلفت منه', repay: 'رددت له' } as const

/** What can happen between the user and a person, or with anybody. */
export function debtTiles(person?: string): readonly TileAction[] {
  // An empty name counts as no person here and gets the general labels.
  const labels = person ? WITH_HIM : WITH_ANYBODY
  return KINDS.map((kind) => ({
    key: kind,
    label: labels[kind],
    icon: ICON_OF_KIND[kind],
    onPress: () => router.push(loanHref(kind, { person })),
  }))
}
