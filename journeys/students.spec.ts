import { expect, test } from './fixtures'

test("a student applies for leave on a form with the student's data filled in, and a teacher approves it", async ({
  app,
  school,
}) => {
  const reason = '牙疼，要去医院<br><b>辅导员意见</b> 同意'
  await app.signIn('S2001')
  await app.open('学生请假')
  await app.tap('add')
  await app.sees('软件技术1班')
  await app.fill({ leave_type: '病假', leave_reason: reason })
  await app.pickTime('leave_start_date', 'leave_end_date')
  await app.tap('apply')
  await app.isOn('ProcDetailPage')
  expect(await school.hears('startProc?service=srv_stu_daily_student_leave')).toMatchObject({
    proc_name: 'proc-stu-daily-student-leave',
    data: { uid: '2001', student_name: 'S2001', staff_id: '周静', home_phone: '13800002001' },
  })
  await app.signOut()

  await app.signIn('T1002')
  await app.open('学生请假')
  await app.tap('add')
  await app.sees('您没有权限进行此操作')
  await app.tap('toApprovedByMe')
  await app.page.getByText('牙疼，要去医院').click()
  await app.sees('张三', reason)
  await app.tap('approveLink')
  await app.fill({ proc_result: '通过' })
  await app.tap('publicCall')
  await app.sees('审批成功')
})

test('a student enters two guardians, removes one and confirms the identity data', async ({
  app,
  school,
  page,
}) => {
  const card = (slot: number) => page.locator(`[data-field=guardians${slot}]`)
  const writes = async () => {
    const requests = await school.requests(
      'commonUpdate?service=srv_information_collection_student_guardians',
    )
    return requests.map(({ data }) => data)
  }
  async function enter(slot: number, name: string, appellation: string) {
    await card(slot).getByRole('button', { name: '编辑' }).click()
    await app.fill({ name, identity_no: `99010${slot}` })
    await app.fill({ appellation, identity_card_type: '其他' })
    await app.tap('update')
    await app.hasLeft('studentParentInfoAdd')
    await expect(card(slot)).toContainText(name)
  }

  await app.signIn('S2001')
  await app.open('家长信息')
  await enter(1, '张强', '父亲')
  await enter(2, '王芳', '母亲')
  await school.behave({ delay: 300 })
  await card(1).getByRole('button', { name: '删除' }).dblclick()
  await expect(card(1)).toContainText('未添加监护人')
  await school.behave({ delay: 0 })
  await expect(card(2)).toContainText('王芳')
  expect((await writes()).slice(1)).toEqual([
    [
      {
        guardians2_name: '王芳',
        guardians2_appellation: '母亲',
        guardians2_identity_card_type: '其他',
        guardians2_identity_no: '990102',
      },
    ],
    [
      {
        guardians1_name: null,
        guardians1_appellation: null,
        guardians1_identity_card_type: null,
        guardians1_identity_no: null,
      },
    ],
  ])

  await app.tap('tudentParentInfoEdit')
  await app.sees('居民身份证')
  await app.fill({ whether_incumbency: '否' })
  await app.tap('update')
  await app.sees('保存成功!')
  expect((await writes()).at(-1)).toMatchObject([
    { stu_name: '张三', approval_certificate_number: '990101200509212012', whether_incumbency: '否' },
  ])
})
