/** The business at the head of its documents. */
import type { CSSProperties, ReactNode } from 'react'

import { NumbersLine, PhonesLine, type SellerLines } from './identity'
import type { SheetScale } from './sheetType'

/** Where it has no name yet. */
export const NAMELESS = 'المحل'

/**
 * The lines to show, already sorted into phones, address and numbers. Sizes are steps from the
 * sheet's own type size.
 */
type SellerProps = { seller?: SellerLines; fs: SheetScale['fs']; soft: string }

export function SellerDetails({ seller, fs, soft }: SellerProps): ReactNode {
  // Without a seller nothing is drawn, not even an empty box. Below, each part that is empty is
  // left out in the same way, so it adds no margin or blank line.
  if (!seller) return null
  const { phones, address, numbers } = seller
  return (
    <div style={{ color: soft, fontSize: fs(-1) }}>
      {phones.length > 0 && (
        <div style={{ marginTop: '0.4mm' }}>
          <PhonesLine phones={phones} />
        </div>
      )}
      {address && <div>{address}</div>}
      {numbers.length > 0 && (
        <div style={{ fontSize: fs(-1.5) }}>
          <NumbersLine numbers={numbers} />
        </div>
      )}
    </div>
  )
}

/**
 * A plate is a white ground behind the picture, for a logo on a coloured band.
 */
type LogoProps = { src: string; heightMm: number; centre?: boolean; plate?: boolean }

export function Logo({ src, heightMm, centre, plate }: LogoProps): ReactNode {
  // The margin belongs to the outermost element: the plate where there is one, the picture
  // otherwise. On both it would count twice.
  const margin = centre ? '0 auto 2mm' : undefined
  const picture = (
    <img
      src={src}
      alt=""
      style={{
        display: 'block',
        height: `${heightMm}mm`,
        width: 'auto',
        maxWidth: '100%',
        objectFit: 'contain',
        margin: plate ? undefined : margin,
      }}
    />
  )
  if (!plate) return picture
  // A centred plate shrinks to its picture, as the auto margins can only centre a box narrower
  // than its surroundings.
  const ground: CSSProperties = {
    width: centre ? 'fit-content' : undefined,
    flexShrink: 0,
    padding: '1.2mm',
    borderRadius: '1.5mm',
    background: '#ffffff',
    margin,
  }
  return <div style={ground}>{picture}</div>
}
