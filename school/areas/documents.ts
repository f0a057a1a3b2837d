// Electronic official documents. Each school's edition has its own columns and values.
import { day, menu, picture, userList, type Area } from '../area'
import { isStaff } from '../owners'
import type { Row } from '../query'
import type { SchoolInfo } from '../schools'
import { staff } from './accounts'

const subjects = [
  ['做好寒假安全工作', '部门审核'],
  ['开展期末教学检查', '领导审批'],
  ['公布年度考核结果', '完成'],
  ['调整校车运行时间', '待提交'],
  ['举办校园歌手大赛', '拒绝'],
  ...[
    '印发采购管理办法',
    '加强实验室管理',
    '评选优秀教师',
    '召开教职工代表大会',
    '做好迎新工作',
    '开展消防演练',
    '规范印章使用',
  ].map((subject) => [subject, '完成']),
]

export default ({ edition, name }: SchoolInfo): Area => {
  const templates = [
    {
      edoc_no: 'MB001',
      template_name: '学校红头文件',
      post_office: name,
      number: '校发〔1〕号',
      suffix: '文件',
    },
    {
      edoc_no: 'MB002',
      template_name: '联合发文',
      post_office: `${name}/教务处/学生处`,
      number: '校联〔1〕号',
      suffix: '文件',
    },
    {
      edoc_no: 'MB003',
      template_name: '会议决议',
      post_office: `${name}办公室`,
      number: '校办〔1〕号',
      suffix: '决议',
    },
  ]
  const own = {
    dresk: { impt_level: '秘密', pri_level: '平急', copy_to: '各二级学院' },
    tavro: { impt_level: '秘密', pri_level: '平件', copy_to: '各二级学院' },
    pelmo: { impt_level: '重要', pri_level: '高', copy_to: userList(['T1004', '赵敏']) },
  }[edition]

  function document([subject, proc_state]: string[], index: number): Row {
    const { edoc_no, template_name, post_office, suffix } = templates[(index + 1) % 3]!
    const date = day(-1 - 4 * index)
    const create_user = index % 3 ? 'T1003' : 'T1001'
    const [, , , create_dept, telephone_no] = staff.find(([number]) => number === create_user)!
    return {
      ...own,
      title: `关于${subject}的通知`,
      template_name: edition === 'pelmo' ? template_name : edoc_no,
      post_office,
      suffix,
      post_number: `校发〔${date.slice(0, 4)}〕${subjects.length - index}号`,
      addressee: userList(['T1002', '李四'], ['T1003', '刘芳']),
      reports_to: userList(['T1005', '孙伟']),
      category: '通知',
      is_receipt: '不需要',
      send_status: proc_state === '完成' ? '已发送' : '未发送',
      send_time: date,
      content:
        index % 4 === 3
          ? null
          : `<p>为${subject}，现将有关事项通知如下。</p><p>请各单位高度重视，认真落实。</p>`,
      file_no: index % 2 ? null : 'F-document',
      ...(edition !== 'pelmo' && {
        jointly_sign: userList(['T1002', '李四']),
        issued_date: date,
        draft_time: date,
        post_year: date.slice(0, 4),
        post_dept: '学校办公室',
        post_name: '校发',
        copies_no: '30',
        open_way: index % 2 ? '依申请公开' : '主动公开',
        yard_addressee: '各教学单位',
        create_dept,
        telephone_no,
        elec_type: index % 3 ? '部门发文流程' : '学院发文流程',
        extra_info: index % 4 ? null : '纸质文件另行分送',
      }),
      create_user,
      create_time: `${date} 10:15:00`,
      proc_state,
    }
  }

  const place = { sys_name: 'OA', app_seq: 130, for: 'staff' } as const
  return {
    tables: {
      srv_oa_elec_doc_templet: templates,
      srv_oa_elec_doc_dispatching: { rows: subjects.map(document), people: ['create_user'] },
      srv_qvfile_service: [
        { file_no: 'F-document', src_name: '正文.png', fileurl: picture('documentText', 1) },
        {
          file_no: 'F-document',
          src_name: '分工表.txt',
          fileurl: '/documents/duties.txt',
          text: '教务处 刘芳\n后勤处 李四\n',
        },
      ],
      userMenuService: [
        menu('电子公文', `${edition}ElecDocInfoList`, 'documents', { ...place, app_seq: 7 }),
        menu('发文申请', `${edition}ElecDocInfoAdd`, 'send', place),
      ],
    },
    processes: {
      'proc-oa-elec-doc-dispatching': {
        title: '电子公文',
        about: 'title',
        reasons: { 待提交: '请附上调整后的内容', 拒绝: '请由主办部门发文' },
      },
    },
    rights: { srv_oa_elec_doc_dispatching_add: isStaff },
  }
}
