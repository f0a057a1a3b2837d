import { expect, it } from 'vitest'
import { bedMarks, roomsOffered } from './beds'
import { setBankName, setBankNum } from './information'
import { createDateObject } from './majors'
import { windowAt } from './onlineSteps'
import { hubProgress, reportProgress, type Progress } from './onSiteSteps'
import type { Dormitory } from './tables'

const notYet = '线上迎新暂未开放'
const over = '线上迎新已经结束'

it.each([
  ['2018-08-10 12:00:00', '2018-08-10 12:00:01', 0, undefined],
  ['2018-08-10 12:00:01', '2018-08-20', 1, notYet],
  ['2018-08-01', '2018-08-10 12:00:00', 2, over],
  ['2018-08-20', '2018-08-01', 2, notYet],
  ['', '2018-08-01', 0, undefined],
  ['待定', '2018-08-20', 1, notYet],
])('at noon on 10 August the window from %j to %j gives isOpt %i', (start_time, end_time, isOpt, refusal) => {
  expect(windowAt({ start_time, end_time }, new Date(2018, 7, 10, 12, 0, 0, 900))).toEqual({ isOpt, refusal })
})

it.each([
  ['222', '122', '122'],
  ['022', '012', '012'],
  ['202', '101', '102'],
  ['0202', '0101', '0102'],
  ['000', '000', '000'],
  ['322', '332', '332'], // a step after an unknown one is unknown too
  ['232', '133', '132'],
  ['0302', '0301', '0303'],
])('on-site progress %s is shown as %s on the hub and %s under the report code', (marks, hub, report) => {
  const steps = [...marks].map((mark, index) => ({
    isOver: Number(mark) as Progress,
    step_serial_no: index + 1,
  }))
  expect([hubProgress(steps).join(''), reportProgress(steps).join('')]).toEqual([hub, report])
})

const unblended = { is_class_blend: 0, is_major_blend: '0', is_department_blend: '' }
const rooms: Record<string, Dormitory> = {
  own: { ...unblended, class_id: '7' },
  classBlend: { ...unblended, class_id: 7, is_class_blend: '1' },
  noFlags: { class_id: 7 },
  major: { major_name: '会计、电子商务', enrollment_year: '2018' },
  lastYear: { major_name: '会计', enrollment_year: 2017 },
  majorBlend: { ...unblended, class_id: 9, is_major_blend: 1 },
  both: { ...unblended, class_id: 9, is_major_blend: 1, major_name: '会计', enrollment_year: 2018 },
}

it.each([
  [7, 'major classBlend own', 'own classBlend'],
  [7, 'noFlags lastYear both majorBlend major', 'major'],
  [null, 'majorBlend own major', 'major majorBlend'],
  [null, 'both majorBlend', 'both majorBlend'],
  [8, 'own classBlend', ''],
])('for a student of class %j and the rooms "%s", the app offers "%s"', (class_id, candidates, expected) => {
  const offered = roomsOffered(
    candidates.split(' ').map((name) => ({ ...rooms[name], name })),
    { class_id, major_name: '会计', enrollment_year: 2018 },
  )
  expect(offered.map(({ name }) => name).join(' ')).toBe(expected)
})

it.each([
  [[], undefined, [1, 1, 1]],
  [[{ house_num: '4', bed_num: '2' }, { bed_num: 9 }], undefined, [1, 0, 1, 1]],
  [[{ house_num: 3, bed_num: 1 }], '3', [0, 1, 2]],
])('free beds %j and own bed %j mark a room as %j', (freeBeds, ownBed, marks) => {
  expect(bedMarks({ house_num: 3 }, freeBeds, ownBed)).toEqual(marks)
})

it.each([
  [1, '中国工商银行', 1],
  ['4', '中国银行', 4],
  [7, '中国邮政银行', 5],
  ['null', undefined, undefined],
  ['', undefined, undefined],
])('bank code %j shows as %j and is saved as %j', (code, name, saved) => {
  const shown = setBankName(code)
  expect([shown, shown && setBankNum(shown)]).toEqual([name, saved])
})

it('a department is listed once, at its first major, even if its majors are not consecutive', () => {
  const majors = ['甲1', '乙2', '甲3'].map(([dept_name, major_name]) => ({ dept_name, major_name }))
  expect(createDateObject(majors)).toEqual([
    { dept_name: '甲', subthings: [{ major_name: '1' }, { major_name: '3' }] },
    { dept_name: '乙', subthings: [{ major_name: '2' }] },
  ])
})
