import { adding, asc, deleting, eq, reading, textOf, type Query, type Row } from '../../../backend/records'
import { markOf } from '../../../backend/attempts'
import { Screen } from '../../../ui/screen/Screen'
import { fleaMarket, nameOf, posts, type Board } from './boards'
import { handcomment, objectionTo, type Thread } from './comments'
import { toggleLike } from './likes'

/** A post or an offer, with its pictures and comments. */
export abstract class PostDetail extends Screen {
  abstract readonly title: string
  abstract readonly board: Board

  user_number = ''
  dishobj: Row = {}
  img_list: Row[] = []
  commentList: Thread[] = []
  hascomment = true
  /** The post is gone. */
  global = false
  /** The user wrote the post. */
  root = false

  /** Texts that the server hasn't taken, by the `id` of what they answer; "" is the post. */
  private drafts = new Map<string, string>()
  private answering = new Set<string>()

  override ionViewDidLoad() {
    void this.showOnceRead(() => this.maindata())
  }

  async maindata(): Promise<boolean> {
    const id = this.navParams.get('id')
    if (!textOf(id)) return this.giveUp('无法获取帖子详情，请联系管理员')
    const isWanted = this.asking('post')
    this.user_number = (await this.app.stored.get('login_name')) ?? ''
    if (!this.user_number) return this.giveUp('无法获取当前用户，请重新登录')

    const answer = await this.api.post(
      reading(`${this.board.service}_read`, [eq('create_user', this.user_number), eq('id', id)]),
    )
    if (!answer || !isWanted()) return false
    const post = answer.data?.[0]
    if (post) this.show(post)
    else this.global = true
    return true
  }

  likethis() {
    return this.alone('like', async () => {
      if (this.dishobj.is_no_upvote !== '否') return
      if (await toggleLike(this.app, this.board, this.dishobj)) await this.maindata()
    })
  }

  /** A comment on the post. */
  addrevert() {
    return this.answer('', '评论')
  }

  /** A reply to a comment, or to one of the replies under it. */
  async addrevertall(comment: Row, item: Row) {
    if (this.isOwn(item)) return
    const reply = { reply_user: item.create_user, reply_id: comment.id }
    await this.answer(textOf(item.id), `回复(${nameOf(this.board, item)})`, reply)
  }

  deletethis() {
    return this.alone('delete', async () => {
      const { id } = this.dishobj
      if (id == null || !(await this.api.alertTips({ title: '删除', message: '确认删除此条帖子？' }))) return
      if (!(await this.send(deleting(this.board.service, [eq('id', id)])))) return
      this.api.presentToast('删除成功！')
      this.global = true
    })
  }

  /** No retry could help, so the empty card stands in place of the retry panel. */
  private giveUp(reason: string) {
    this.api.mention(reason)
    return true
  }

  private show(post: Row) {
    this.dishobj = post
    this.root ||= this.isOwn(post)
    void this.selectimglist(post)
    void this.selectcoment(post)
  }

  private answer(target: string, title: string, reply?: Row) {
    return this.alone(`answer ${target}`, async () => {
      if (this.dishobj.id == null) return
      const value = this.drafts.get(target)
      const text = await this.app.stage.askText({ title, placeholder: '请输入', confirm: '回复', value })
      if (text === undefined) return
      this.drafts.set(target, text)
      const objection = objectionTo(text)
      if (objection) return this.api.presentToast(objection)

      const { comments } = this.board
      const data = [{ ...comments.columns(this.dishobj, !!reply), [comments.text]: text, ...reply }]
      const what = `${comments.service} ${markOf(data)}`
      if (!(await this.send(adding(comments.service, data), what))) return
      this.drafts.delete(target)
      void this.maindata()
    })
  }

  private async selectimglist({ file_url }: Row) {
    const files = file_url
      ? await this.read('pictures', reading('srv_qvfile_service', [eq('file_no', file_url)]))
      : []
    if (files) this.img_list = files
  }

  private async selectcoment(post: Row) {
    if (post.id == null) return
    const { view, where } = this.board.comments
    const rows = await this.read(
      'comments',
      reading(view, where(post, this.user_number), { order: [asc('create_time')] }),
    )
    if (!rows) return
    this.commentList = handcomment(this.board, rows)
    this.hascomment = rows.length > 0
  }

  private async read(question: string, query: Query): Promise<Row[] | undefined> {
    const isWanted = this.asking(question)
    const answer = await this.api.post(query)
    if (!answer || !isWanted()) return undefined
    if (!answer.data) this.api.mention(answer.resultMessage)
    return answer.data
  }

  private async send(query: Query, what?: string): Promise<boolean> {
    return (await this.write(query, { successBy: 'state', once: what ? { what } : undefined })).isStored
  }

  /** Ignores further taps until the work of the first has ended. */
  private async alone(name: string, work: () => Promise<void>) {
    if (this.answering.has(name)) return
    this.answering.add(name)
    await work().finally(() => this.answering.delete(name))
  }

  private isOwn({ create_user }: Row) {
    return textOf(create_user) === this.user_number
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
