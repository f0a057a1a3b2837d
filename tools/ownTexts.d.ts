import type { NodeTransform } from '@vue/compiler-core'

export const ownTexts: NodeTransform
