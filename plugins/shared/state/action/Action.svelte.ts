/** Something that the user sets off and that can fail: one run at a time, and a message that stays until the next. */
export class Action {
  isRunning = $state(false);
  error = $state('');

  /** Never rejects; yields whether the step ran to its end. */
  async run(step: () => unknown, failure: string | ((error: unknown) => string)): Promise<boolean> {
    if (this.isRunning) return false;
    this.isRunning = true;
    this.error = '';
    try {
      await step();
      return true;
    } catch (error) {
      this.error = typeof failure === 'string' ? failure : failure(error);
      return false;
    } finally {
      this.isRunning = false;
    }
  }

  readonly dismiss = (): void => void (this.error = '');
}
