/** As much of the web's streams as the media client needs to talk with its server. */

type Result<Chunk> = { done: boolean; value?: Chunk };

interface Source<Chunk> {
  start?(controller: { enqueue(chunk: Chunk): void; close(): void; error(reason: unknown): void }): void;
  cancel?(reason?: unknown): void;
}

export class SimpleReadableStream<Chunk> {
  /**
   * Chunks that came before anyone asked, kept as settled promises so that read can hand them out
   * just like an end.
   */
  private readonly chunks: Promise<Result<Chunk>>[] = [];
  /**
   * Reads that found neither a chunk nor an end. As enqueue serves these first, waiting reads and
   * queued chunks never exist together.
   */
  private readonly readers: ((next: Promise<Result<Chunk>>) => void)[] = [];
  private end: Promise<Result<Chunk>> | null = null;

  constructor(private readonly source: Source<Chunk> = {}) {
    // The first end stays: a close after an error changes nothing. Waiting reads are resolved with
    // the end's own promise, so a rejected one makes them fail too.
    const finish = (end: Promise<Result<Chunk>>) => {
      end.catch(() => {}); // it may be that nobody reads any more
      this.end ??= end;
      for (const read of this.readers.splice(0)) read(this.end);
    };
    source.start?.({
      enqueue: (value) => {
        const next = Promise.resolve({ done: false, value });
        const read = this.readers.shift();
        if (read) read(next);
        else this.chunks.push(next);
      },
      close: () => finish(Promise.resolve({ done: true })),
      error: (reason) => finish(Promise.reject(reason)),
    });
  }

  getReader() {
    return {
      // The order matters: chunks queued before the end are still read, then every later read gets
      // that same end.
      read: () =>
        this.chunks.shift() ?? this.end ?? new Promise<Result<Chunk>>((resolve) => this.readers.push(resolve)),
      cancel: async (reason?: unknown) => this.source.cancel?.(reason),
      releaseLock() {},
    };
  }
}

interface Sink<Chunk> {
  write?(chunk: Chunk): unknown;
  close?(): unknown;
  abort?(reason?: unknown): unknown;
}

export class SimpleWritableStream<Chunk> {
  constructor(private readonly sink: Sink<Chunk> = {}) {}

  /**
   * Chunks are not queued here; each write goes straight to the sink and settles when the sink
   * does.
   */
  getWriter() {
    const { sink } = this;
    return {
      write: async (chunk: Chunk) => void (await sink.write?.(chunk)),
      close: async () => void (await sink.close?.()),
      abort: async (reason?: unknown) => void (await sink.abort?.(reason)),
      releaseLock() {},
    };
  }
}
