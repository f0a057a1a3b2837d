import { expect, it } from 'vitest'
import { isMarkup, isMoreThanText } from './markup'

it.each([
  ['电压<U额定', false],
  ['for(int i=0;i<n;i++){ sum+=a[i]; }', false],
  ['a<b and c>d', false],
  ['if (a<b) c>d', false],
  ['1. 更换灯管\n2. 检查插座', false],
  ['<U额定> 和 <section 3>', false],
  ['#include <stdio.h>', false],
  ['<script>alert(1)</script>', false],
  ['<p>停水通知', true],
  ['一楼<br/>二楼', true],
  ['<span style="color: red">紧急</span>', true],
  ['<IMG width=200 src="https://school.example/a.png">', true],
  ['看<a href="https://school.example">这里</a>', true],
])('%s is markup: %s', (text, expected) => {
  expect(isMarkup(text)).toBe(expected)
})

it.each([
  ['看<a target="_blank" href="https://school.example">这里</a>', true],
  ['<p>校办<a name="_GoBack"></a></p>', false], // Word leaves such anchors
])('an edited text would lose something of %s: %s', (text, expected) => {
  expect(isMoreThanText(text)).toBe(expected)
})
