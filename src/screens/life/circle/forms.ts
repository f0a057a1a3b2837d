// The forms that publish a post and a second-hand offer.
import { yuanPattern } from '../../../backend/money'
import {
  finder,
  hidden,
  input,
  pictures,
  plainAdd,
  recordsOf,
  select,
  textarea,
  yesOrNo,
} from '../../../runtime'
import { fleaMarket, posts } from './boards'

const required = true

const shared = {
  file_url: pictures('图片'),
  read_type: select('查看类型', ['自己可见', '圈子可见', '全部可见']),
  is_anonymous: yesOrNo('是否匿名'),
  is_no_upvote: yesOrNo('是否禁止点赞'),
  is_no_comment: yesOrNo('是否禁止评论'),
}

const presets = { read_type: '全部可见', is_anonymous: '否', is_no_upvote: '否', is_no_comment: '否' }
const presetFields = (Object.keys(presets) as (keyof typeof presets)[]).map((name) => [name, hidden] as const)

export const themeInfoAdd = plainAdd({
  completeTip: '发布成功',
  title: '发布帖子',
  service: posts.service,
  columns: {
    ...shared,
    theme_name: input('帖子名称', { required, maxlength: 50 }),
    circle_id: finder('所属圈子', recordsOf('srv_life_circle_info_basic', 'id', 'circle_name'), {
      star: true,
    }),
    theme_type: select('帖子类型', ['theme', 'comment', 'report', 'reply']),
    theme_content: textarea('帖子内容', { required }),
  },
  fields: ['theme_name', 'circle_id', ['theme_type', hidden], 'theme_content', ...presetFields, 'file_url'],
  prefill: { ...presets, theme_type: 'theme' }, // the table holds comments too, and lists ask for this type
  actions: { apply: { name: 'add' } },
})

export const goodsInfoAdd = plainAdd({
  completeTip: '发布成功',
  title: '发布二手信息',
  service: fleaMarket.service,
  columns: {
    ...shared,
    condition_type: select(
      '成色',
      ['全新', '九八新', '九五新', '九新', '八五新', '八新', '七新', '六新或以下'],
      { required },
    ),
    goods_name: input('物品名称', { required, maxlength: 50 }),
    goods_price: input('物品价格(元)', { required, pattern: yuanPattern }, { inputType: 'number' }),
    goods_type: select('物品类型', ['学习用品', '生活用品', '娱乐用品', '其他'], { required }),
    applicant_phone: input('联系方式', { required }),
    goods_description: textarea('物品描述'),
    is_transaction: yesOrNo('是否已经交易', { required }),
  },
  fields: [
    'condition_type',
    'goods_name',
    'goods_price',
    'goods_type',
    'applicant_phone',
    'goods_description',
    ...presetFields,
    'is_transaction',
    'file_url',
  ],
  prefill: { ...presets, is_transaction: '否' },
})
