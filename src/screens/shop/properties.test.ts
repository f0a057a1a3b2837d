import { expect, it } from 'vitest'
import { isAvailable, matchOf, propertyOf } from './properties'

const instances = ['颜色:红白,尺码:S', '颜色:红,尺码:S', '颜色:蓝,尺码:M'].map((property_name) => ({
  property_name,
}))

it.each([
  ['', '', '红 红白 蓝 S M', undefined],
  ['红', '', '红 红白 蓝 S', undefined],
  ['', 'M', '蓝 S M', undefined],
  ['红', 'S', '红 红白 S', '颜色:红,尺码:S'], // not "红白", which comes first and also contains "红"
  ['红白', 'S', '红 红白 S', '颜色:红白,尺码:S'],
])('colour "%s" and size "%s" leave the options %s', (colour, size, available, match) => {
  const properties = [
    { name: '颜色', options: ['红', '红白', '蓝'], value: colour },
    { name: '尺码', options: ['S', 'M'], value: size },
  ]
  const left = properties.flatMap((one) =>
    one.options.filter((option) => isAvailable(properties, instances, one, option)),
  )
  expect([left.join(' '), matchOf(properties, instances)?.property_name]).toEqual([available, match])
})

it.each(['[{', '{}', null])('the value list %s gives no options', (value_list) => {
  expect(propertyOf({ property_config_name: '颜色', value_list }).options).toEqual([])
})
