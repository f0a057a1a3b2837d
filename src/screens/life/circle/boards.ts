// Posts and second-hand goods are read, liked and commented on in the same way. A board defines what differs.
import { eq, isSameText, oneOf, textOf, type Condition } from '../../../backend/records'
import type { Comment, Post } from '../tables'

export interface Board {
  isMarket?: true
  service: 'srv_life_circle_theme_info' | 'srv_life_flea_market_goods_info'
  likes: {
    service: 'srv_life_circle_theme_upvote' | 'srv_life_flea_market_goods_upvote'
    key: 'theme_id' | 'goods_id'
  }
  /** The columns of the title, the text, and the author's name. */
  title: 'theme_name' | 'goods_name'
  text: 'theme_content' | 'goods_description'
  author: 'nickname' | 'create_user'
  comments: {
    /** The services that write and read the comments. */
    service: 'srv_life_circle_theme_info' | 'srv_life_flea_market_goods_comment'
    view: 'srv_life_circle_theme_info_list' | 'srv_life_flea_market_goods_comment'
    text: keyof Comment
    /**
     * Returns the conditions for reading the comments. In `create_user` the server expects the reader, not the author.
     */
    where(post: Post, asker: string): Condition<keyof Comment>[]
    isReply(row: Comment): boolean
    /** Returns the columns of a new comment, except its text and the user that it answers. */
    columns(post: Post, isReply: boolean): Comment
  }
}

export const posts: Board = {
  service: 'srv_life_circle_theme_info',
  likes: { service: 'srv_life_circle_theme_upvote', key: 'theme_id' },
  title: 'theme_name',
  text: 'theme_content',
  author: 'nickname',
  comments: {
    service: 'srv_life_circle_theme_info',
    view: 'srv_life_circle_theme_info_list',
    text: 'theme_content',
    where: ({ id }, asker) => [
      oneOf('theme_type', 'comment,reply'),
      eq('create_user', asker),
      eq('parent_id', id),
    ],
    isReply: ({ theme_type }) => theme_type !== 'comment',
    columns: ({ id, path, circle_id }, isReply) => ({
      parent_id: id,
      is_leaf: '1',
      path,
      theme_type: isReply ? 'reply' : 'comment',
      theme_name: '评论',
      circle_id,
      is_anonymous: '否',
      is_no_upvote: '否',
      is_no_comment: '否',
      is_top: '否',
      read_type: '全部可见',
      display_order: '0',
    }),
  },
}

export const fleaMarket: Board = {
  isMarket: true,
  service: 'srv_life_flea_market_goods_info',
  likes: { service: 'srv_life_flea_market_goods_upvote', key: 'goods_id' },
  title: 'goods_name',
  text: 'goods_description',
  author: 'create_user',
  comments: {
    service: 'srv_life_flea_market_goods_comment',
    view: 'srv_life_flea_market_goods_comment',
    text: 'comment_content',
    where: ({ id }) => [eq('goods_id', id)],
    isReply: ({ reply_user }) => !!reply_user,
    columns: ({ id }) => ({ goods_id: id, is_anonymous: '否' }),
  },
}

const nobody = '匿名'
const isAnonymous = (row: Post | Comment) => row.is_anonymous === '是'

export const nameOf = ({ author }: Board, row: Post & Comment) =>
  isAnonymous(row) ? nobody : textOf(row[author])

export const photoOf = (row: Post | Comment) => (isAnonymous(row) ? undefined : row.portrait_url)

/** Returns the user that a reply answers. A user with an anonymous comment in the thread is never named. */
export function addresseeOf({ reply_user }: Comment, thread: Comment[]): string {
  const isHidden = thread.some((row) => isAnonymous(row) && isSameText(row.create_user, reply_user))
  return isHidden ? nobody : textOf(reply_user)
}
