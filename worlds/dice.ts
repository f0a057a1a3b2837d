// Random numbers from a seed, so that a run can be repeated.

/** Each number is at least 0 and less than 1. 0 is the normal case: `chance` is false, `pick` takes the first item. */
export class Dice {
  readonly thrown: number[] = []

  /** `given` replaces the random numbers. Once it is used up, all numbers are 0. */
  constructor(
    private seed: number,
    private given?: number[],
  ) {}

  chance(share: number): boolean {
    return this.throw() >= 1 - share
  }

  /** Returns a whole number from 0 to `most`. */
  upTo(most: number): number {
    return Math.floor(this.throw() * (most + 1))
  }

  pick<One>(all: readonly One[]): One {
    return all[this.upTo(all.length - 1)]!
  }

  private throw(): number {
    const next = this.given ? (this.given[this.thrown.length] ?? 0) : this.random()
    this.thrown.push(next)
    return next
  }

  /** The mulberry32 generator. */
  private random(): number {
    this.seed = (this.seed + 0x6d2b79f5) | 0
    let mixed = Math.imul(this.seed ^ (this.seed >>> 15), 1 | this.seed)
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32
  }
}

/** Replaces random numbers by 0 as long as the run still fails, so that its error message lists only a few events. */
export async function plainest(
  throws: number[],
  stillFails: (throws: number[]) => Promise<boolean>,
): Promise<void> {
  const end = performance.now() + 20_000
  for (let size = throws.length; size >= 1; size = Math.floor(size / 2))
    for (let from = 0; from < throws.length && performance.now() < end; from += size) {
      const plainer = throws.map((one, index) => (index >= from && index < from + size ? 0 : one))
      if (plainer.some((one, index) => one !== throws[index]) && (await stillFails(plainer))) throws = plainer
    }
}
