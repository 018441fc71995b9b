/** Makes a queue: each job given to it starts when the one before has ended, however that ended. */
export function inTurns(): <T>(job: () => Promise<T>) => Promise<T> {
  let last: Promise<unknown> = Promise.resolve();
  return (job) => {
    const running = last.then(job);
    last = Promise.allSettled([running]);
    return running;
  };
}
