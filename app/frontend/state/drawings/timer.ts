export class Timer {
  private handle: ReturnType<typeof setTimeout> | undefined;
  private run = () => {};
  private end = 0;

  get isPending() {
    return this.handle !== undefined;
  }

  start(ms: number, run: () => void) {
    const end = Date.now() + ms;
    this.run = run;
    // One edit may tell of thousands of items, and a new timer for each takes longer than the edit.
    if (this.isPending && end === this.end) return;
    this.cancel();
    this.end = end;
    this.handle = setTimeout(() => {
      this.handle = undefined;
      this.run();
    }, ms);
  }

  cancel() {
    clearTimeout(this.handle);
    this.handle = undefined;
  }
}
