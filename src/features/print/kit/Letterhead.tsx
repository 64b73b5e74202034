/*
 * Draws the name and contact details of the business on one side and its logo on the other. The
 * mode from letterheadOf can drop the name or the logo, while the details are drawn in either
 * case. Sizes and the soft colour come from the caller, so that the head fits the type of its
 * sheet.
 */
import type { ReactNode } from 'react'

import { letterheadOf, logoScaleOf } from '@/core/settings/documentDesign'
import type { BusinessSettings } from '@/core/settings/settings'
import { sellerLines } from './identity'
import { SellerDetails } from './Seller'
import type { SheetScale } from './sheetType'

type LetterheadProps = {
  settings: BusinessSettings
  /** Said where the business has no name. */
  nameless: string
  nameSize: string
  /**
   * The height before the business's own logo scale: 13 at a scale of 1.5 gives 19.5mm.
   */
  logoMm: number
  fs: SheetScale['fs']
  soft: string
}

/** The name at the start and the logo at the end, as on printed company paper. */
export function Letterhead({ settings, nameless, nameSize, logoMm, fs, soft }: LetterheadProps): ReactNode {
  // 'logo' hides the name and 'name' hides the logo. Any other mode shows both, provided a logo is
  // set.
  const mode = letterheadOf(settings)
  return (
    <header style={{ display: 'flex', alignItems: 'center', justifyContent: 'space-between', gap: '6mm' }}>
      <div>
        {mode !== 'logo' && (
          <h1 style={{ margin: 0, fontWeight: 700, fontSize: nameSize, lineHeight: 1.2 }}>
            {settings.merchantName || nameless}
          </h1>
        )}
        <SellerDetails seller={sellerLines(settings)} fs={fs} soft={soft} />
      </div>
      {settings.logo && mode !== 'name' && (
        <img
          src={settings.logo}
          alt=""
          style={{
            height: `${logoMm * logoScaleOf(settings)}mm`,
            width: 'auto',
            maxWidth: '45%',
            objectFit: 'contain',
            flexShrink: 0,
          }}
        />
      )}
    </header>
  )
}
