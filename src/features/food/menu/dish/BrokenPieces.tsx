import { brokenPieces, type Recipe } from '@/core/catalogue/recipes'
import { useProducts } from '@/store/views/lists'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'

/** The factor is meant for coffee and milk. It says which cups and lids it would cut up. */
export function BrokenPieces({ recipe, factor }: { recipe: Recipe | undefined; factor: number }) {
  const { c } = useTheme()
  const broken = brokenPieces(recipe, factor, useProducts())
  if (broken.length === 0) return null
  return (
    <Text size={12.5} tone={c.warn}>
      {`يصبح فيه ${broken.join(' و')}. صحّح ذلك بعدها في مكونات الحجم.`}
    </Text>
  )
}
