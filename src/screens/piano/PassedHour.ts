import { desc, eq, isAnswered, reading, textOf } from '../../backend/records'
import { Batch } from '../../backend/Batch'
import type { Desk } from '../../backend/writes'
import { applications, bookHour, firstPage, isDecided, passed, read } from './piano'
import type { Application } from './tables'

const unfinished = '申请已通过，但琴房还没有全部预定完，请重新打开这条申请'
const underWay = new Set<unknown>()

/**
 * What follows a pass. The server only records it: booking the hour, writing its use record and rejecting the other
 * applications are left to the approver's phone. That is noted before the pass is sent, and goes on where it has
 * stopped once the application is opened again, also after a restart.
 */
export class PassedHour {
  private steps: Batch

  constructor(
    private app: Desk,
    private application: Application,
    private proc_instance_no: unknown = application.proc_instance_no,
  ) {
    this.steps = new Batch(app.notebook, `piano hour of ${textOf(proc_instance_no)}`)
  }

  /** Before the pass is sent. */
  expect(): Promise<void> {
    return this.steps.begin()
  }

  /** Goes on with what is left, if the pass has counted. */
  async resume(): Promise<void> {
    if (underWay.has(this.proc_instance_no) || !(await this.steps.resume())) return
    const state = await decidedState(this.app, this.proc_instance_no)
    if (state === passed) await this.carryOut({ isRepeated: true })
    else if (state) await this.steps.finish()
  }

  async carryOut({ isRepeated = false } = {}): Promise<void> {
    const { app, steps, proc_instance_no } = this
    if (underWay.has(proc_instance_no)) return
    underWay.add(proc_instance_no)
    try {
      const ends = await Promise.all([this.book(), this.rejectCompetitors(isRepeated)])
      if (ends.every(Boolean)) await steps.finish()
      else app.api.presentToast(unfinished)
    } finally {
      underWay.delete(proc_instance_no)
    }
  }

  /** False while nobody knows how it ended. An hour that somebody else has taken stays his. */
  private async book(): Promise<boolean> {
    const { pianoroom_no, person_no, today, use_begin, use_end, apply_reason, consumption_amount } =
      this.application
    const end = await bookHour(
      this.app,
      [eq('use_date', today), eq('piano_no', pianoroom_no), eq('time_unit', `${use_begin}-${use_end}`)],
      { pianoroom_no, person_no, today, use_begin, use_end, apply_reason, consumption_amount },
      this.steps,
    )
    return end !== 'unclear'
  }

  /** A second round leaves out those that the first has reached. */
  private async rejectCompetitors(isRepeated: boolean): Promise<boolean> {
    const { app, application, proc_instance_no: winner } = this
    const sameHour = (['today', 'pianoroom_no', 'use_begin', 'use_end'] as const).map((column) =>
      eq(column, application[column]),
    )
    const answer = await read(
      app.api,
      reading(applications, sameHour, { order: [desc('create_time')], page: firstPage(1000) }),
    )
    if (!isAnswered(answer)) return false
    const others = (answer.data ?? [])
      .filter(({ proc_instance_no }) => proc_instance_no && proc_instance_no !== winner)
      .filter((other) => !isRepeated || !isDecided(other))
    const ends = others.map(async ({ proc_instance_no }) => {
      const data = { proc_result: 'reject', remark: '', file_no: '' }
      const answer = await app.api.post({
        proc_instance_no,
        action_type: 'submit',
        queryMethod: 'approval',
        data,
      })
      if (answer?.state !== 'SUCCESS') app.api.presentToast(answer?.resultMessage)
      return !!answer
    })
    return (await Promise.all(ends)).every(Boolean)
  }
}

/** How an application was decided: the empty text while it waits, nothing without an answer. */
export async function decidedState({ api }: Desk, proc_instance_no: unknown): Promise<string | undefined> {
  const answer = await read(api, reading(applications, [eq('proc_instance_no', proc_instance_no)]))
  const application = answer?.data?.[0]
  return application && (isDecided(application) ? application.proc_state : '')
}
