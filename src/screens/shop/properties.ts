import { textOf } from '../../backend/records'
import type { RowOf } from '../../backend/tables'
import type { Instance } from './tables'

// Which combinations of a goods item's properties exist. An instance names its combination in one text, such as
// "颜色:红,尺码:M", whose separators are the server's: it is searched, never split.

export interface Property {
  name: string
  options: string[]
  /** Empty while nothing is chosen. */
  value: string
}

/** A property whose options can't be read has none, so that no incomplete combination is sold. */
export function propertyOf({
  property_config_name,
  value_list,
}: RowOf<'srv_rear_mall_goods_property_config'>): Property {
  const property = { name: textOf(property_config_name), value: '' }
  try {
    return {
      ...property,
      options: JSON.parse(value_list).map(({ option }: { option: unknown }) => textOf(option)),
    }
  } catch {
    return { ...property, options: [] }
  }
}

/** The first instance with all chosen options; nothing while a property is open. */
export function matchOf(properties: Property[], instances: Instance[]): Instance | undefined {
  if (properties.some(({ value }) => !value)) return undefined
  return instances.find((instance) => fits(instance, properties))
}

/** Whether an option exists together with the choices in the other properties. A chosen one can be unchosen. */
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

/** "颜色:红" also occurs in "颜色:红白", so the longest option that occurs is the instance's. */
function optionIn({ property_name }: Instance, { name, options }: Property): string | undefined {
  const occurring = options.filter((option) => textOf(property_name).includes(`${name}:${option}`))
  return occurring.sort((one, other) => other.length - one.length)[0]
}
