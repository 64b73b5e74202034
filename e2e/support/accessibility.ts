import AxeBuilder from '@axe-core/playwright'
import { expect, type Page } from '@playwright/test'

const THUMB = 44

const PRESSABLE_ROLES = ['button', 'link', 'tab', 'radio', 'checkbox', 'switch', 'menuitem', 'option']
const PRESSABLE = ['button', 'a[href]', ...PRESSABLE_ROLES.map((role) => `[role=${role}]`)].join()

/** Contrast is left to the palette's own test, which knows the pairs and their few exceptions. */
export async function expectAccessible(page: Page): Promise<void> {
  // A page whose code is still on its way has nothing to judge yet.
  await expect(page.getByRole('progressbar', { name: 'جارٍ التحميل' }).filter({ visible: true })).toHaveCount(
    0,
  )
  // It would wait for an answer from every frame, and in one of paper no script can run.
  const rules = new AxeBuilder({ page }).setLegacyMode().exclude('iframe[sandbox]')
  const { violations } = await rules.disableRules('color-contrast').analyze()
  expect(violations.map(({ id, nodes }) => ({ id, at: nodes.map((node) => node.html) }))).toEqual([])
  expect.soft(await smallPressables(page), `pressables under ${THUMB} points`).toEqual([])
}

/**
 * By their laid-out size, which an animation under way does not change. The columns of a chart share the width of the
 * phone, and are as tall as the chart instead.
 */
function smallPressables(page: Page): Promise<string[]> {
  return page.locator(PRESSABLE).evaluateAll(
    (pressables: HTMLElement[], least) =>
      pressables
        .filter(
          (each) => each.checkVisibility() && !each.closest('[inert], [aria-hidden=true], [role=figure]'),
        )
        .filter(({ offsetWidth, offsetHeight }) => Math.min(offsetWidth, offsetHeight) < least)
        .map((each) => `${each.ariaLabel ?? each.textContent}: ${each.offsetWidth} × ${each.offsetHeight}`),
    THUMB,
  )
}
