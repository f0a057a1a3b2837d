import {
  adding,
  asc,
  deleting,
  eq,
  isSameText,
  reading,
  textOf,
  type Response,
} from '../../../backend/records'
import type { RowOf } from '../../../backend/tables'
import type { Finding } from '../../../backend/finding'
import { firstRow, untold, type Fact } from '../../../backend/Fact'
import { markOf } from '../../../backend/attempts'
import type { Once, Outcome } from '../../../backend/writes'
import { oneAtATime } from '../../../ui/buttons/oneAtATime'
import { Screen } from '../../../ui/screen/Screen'
import { fleaMarket, nameOf, posts, type Board } from './boards'
import { handcomment, objectionTo, type Thread } from './comments'
import { toggleLike } from './likes'
import type { Comment, Post } from '../tables'

/** A post or an offer, with its pictures and comments. */
export abstract class PostDetail extends Screen<'CircleDetail' | 'CircleDetailSecond'> {
  abstract readonly title: string
  abstract readonly board: Board

  user_number = ''
  /** The post. Undefined if it was deleted. */
  dishobj: Fact<Post | undefined> = this.shows(() => this.maindata(), { as: firstRow })
  img_list: Fact<RowOf<'srv_qvfile_service'>[]> = this.shows(
    (post) => this.api.select(reading('srv_qvfile_service', [eq('file_no', post?.file_url)])),
    { after: this.dishobj, tells: untold },
  )
  commentList: Fact<Thread[]> = this.shows((post) => this.selectcoment(post), {
    after: this.dishobj,
    as: ({ data = [] }) => handcomment(this.board, data),
    tells: untold,
  })

  /** Texts that are not stored yet, by the `id` of the comment that they answer. "" stands for the post. */
  private drafts = new Map<string, string>()
  private guard = oneAtATime()

  /** The user wrote the post. */
  get isAuthor() {
    return !!this.dishobj.value && this.isOwn(this.dishobj.value)
  }

  likethis() {
    return this.guard.run(async () => {
      const post = this.dishobj.value
      if (post?.is_no_upvote !== '否') return
      const like = toggleLike(this.app, this.board, post)
      await this.rereadAfter(this.whileSending(like, { locks: false }))
    }, 'like')
  }

  /** Adds a comment to the post. */
  addrevert() {
    return this.answer('', '评论')
  }

  /** Adds a reply to a comment, or to one of the replies under it. */
  async addrevertall(comment: Comment, item: Comment) {
    if (this.isOwn(item)) return
    const reply = { reply_user: item.create_user, reply_id: comment.id }
    await this.answer(textOf(item.id), `回复(${nameOf(this.board, item)})`, reply)
  }

  deletethis() {
    return this.guard.run(async () => {
      const id = this.dishobj.value?.id
      if (id == null || !(await this.api.alertTips({ title: '删除', message: '确认删除此条帖子？' }))) return
      const deletion = this.write(deleting(this.board.service, [eq('id', id)]))
      if (!(await this.rereadAfter(deletion))) return
      this.api.presentToast('删除成功！')
      this.dishobj.set(undefined)
    }, 'delete')
  }

  private async maindata(): Promise<Response<Post> | undefined> {
    const id = this.navParams.get('id')
    if (!textOf(id)) return this.giveUp('无法获取帖子详情，请联系管理员')
    this.user_number = (await this.app.stored.get('login_name')) ?? ''
    if (!this.user_number) return this.giveUp('无法获取当前用户，请重新登录')
    const query = reading(`${this.board.service}_read`, [eq('create_user', this.user_number), eq('id', id)])
    return this.api.select(query)
  }

  /** Shows the reason and an empty card. A retry panel would be useless, because a retry can't succeed. */
  private giveUp(reason: string): Response<Post> {
    this.api.mention(reason)
    return { data: [{}] }
  }

  private async selectcoment(post?: Post): Promise<Response<Comment> | undefined> {
    if (post?.id == null) return { data: [] }
    const { view, where } = this.board.comments
    return this.api.select(reading(view, where(post, this.user_number), { order: [asc('create_time')] }))
  }

  private answer(target: string, title: string, reply?: Comment) {
    return this.guard.run(async () => {
      const post = this.dishobj.value
      if (post?.id == null) return
      const value = this.drafts.get(target)
      const text = await this.app.stage.askText({ title, placeholder: '请输入', confirm: '回复', value })
      if (text === undefined) return
      this.drafts.set(target, text)
      const objection = objectionTo(text)
      if (objection) return this.api.presentToast(objection)

      const { comments } = this.board
      const comment: Comment = { ...comments.columns(post, !!reply), [comments.text]: text, ...reply }
      const addition = this.write(adding(comments.service, [comment]), {
        locks: false,
        once: this.onceAmongComments(comment),
      })
      if (await this.rereadAfter(addition)) this.drafts.delete(target)
    }, `answer ${target}`)
  }

  /**
   * Returns how to find a comment after a lost response: it was stored if the user now has another one with this text.
   * The list may lack an equal comment that was stored just before. That one is known by the answer to its own write.
   */
  private onceAmongComments(comment: Comment): Once {
    const { text } = this.board.comments
    const isSame = (row: Comment) =>
      this.isOwn(row) && row[text] === comment[text] && isSameText(row.reply_id, comment.reply_id)
    const same = () =>
      this.commentList.value?.flatMap((thread) => [thread, ...thread.revertlist]).filter(isSame)
    return {
      kind: `comment ${markOf(comment)}`, // the note says nothing about an earlier comment with another text
      note: { before: same()?.map(({ id }) => id) },
      find: async ({ note, isOfAnother }): Promise<Finding> => {
        await this.commentList.refresh()
        await this.commentList.settled() // a newer read may have superseded that one
        if (this.commentList.hasFailed) return undefined
        if (!note?.before) return 'unclear'
        const isStored = same()!.some((row) => !note.before.includes(row.id) && !isOfAnother(row))
        return isStored ? { answer: { state: 'SUCCESS' } } : 'absent'
      },
    }
  }

  /** Reads the post again if the write was stored, or got no response: the user is then told to check the result. */
  private async rereadAfter(write: Promise<Outcome | undefined>): Promise<boolean> {
    const outcome = await write
    if (outcome?.isStored || (outcome && !outcome.answer)) void this.dishobj.refresh()
    return !!outcome?.isStored
  }

  private isOwn({ create_user }: Post | Comment) {
    return !!this.user_number && isSameText(create_user, this.user_number)
  }
}

export class CircleDetail extends PostDetail {
  readonly title = '帖子详情'
  readonly board = posts
}

export class CircleDetailSecond extends PostDetail {
  readonly title = '二手圈详情'
  readonly board = fleaMarket
}
