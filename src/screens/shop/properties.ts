import { textOf } from '../../backend/records'
import type { RowOf } from '../../backend/tables'
import type { Instance } from './tables'

// Finds the combinations of properties that exist for a goods item. An instance has its combination as one text, such
// as "颜色:红,尺码:M". The text is searched, not split, because the server decides on the separators.

export interface Property {
  name: string
  options: string[]
  /** Empty while nothing is chosen. */
  value: string
}

/** Parses a property. If its options are invalid, it has none, so that no incomplete combination can be bought. */
export function propertyOf({
  property_config_name,
  value_list,
}: RowOf<'srv_rear_mall_goods_property_config'>): Property {
  const property = { name: textOf(property_config_name), value: '' }
  try {
    return {
      ...property,
      options: JSON.parse(textOf(value_list)).map(({ option }: { option: unknown }) => textOf(option)),
    }
  } catch {
    return { ...property, options: [] }
  }
}

/** Returns the first instance with all chosen options, or undefined if an option is missing. */
export function matchOf(properties: Property[], instances: Instance[]): Instance | undefined {
  if (properties.some(({ value }) => !value)) return undefined
  return instances.find((instance) => fits(instance, properties))
}

/**
 * Returns whether an option exists in combination with the other chosen ones. A chosen option can always be cleared.
 */
export function isAvailable(
  properties: Property[],
  instances: Instance[],
  property: Property,
  option: string,
) {
  const others = properties.filter((other) => other !== property && other.value)
  if (!others.length || property.value === option) return true
  return instances.some((instance) => fits(instance, [...others, { ...property, value: option }]))
}

function fits(instance: Instance, chosen: Property[]): boolean {
  return chosen.every((property) => optionIn(instance, property) === property.value)
}

/** "颜色:红" is also found in "颜色:红白", so the longest option that is found is the right one. */
function optionIn({ property_name }: Instance, { name, options }: Property): string | undefined {
  const occurring = options.filter((option) => textOf(property_name).includes(`${name}:${option}`))
  return occurring.sort((one, other) => other.length - one.length)[0]
}
