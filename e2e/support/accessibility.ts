import AxeBuilder from '@axe-core/playwright'
import { expect, type Page } from '@playwright/test'

/** Contrast is left to the palette's own test, which knows the pairs and their few exceptions. */
export async function expectAccessible(page: Page): Promise<void> {
  const { violations } = await new AxeBuilder({ page }).disableRules('color-contrast').analyze()
  expect(violations.map(({ id, nodes }) => ({ id, at: nodes.map((node) => node.html) }))).toEqual([])
}
