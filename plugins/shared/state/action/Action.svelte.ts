import { utils } from '@kovraCore';
import { tellFailure } from '../../ui/tell-failure/index';

interface Form<Result> {
  /** By `watchPresence`. Where nobody looks at it any more, a failure is told wherever they are. */
  isSeen: () => boolean;
  /** Gets what the step yields. */
  onDone: (result: Result) => void;
  /** Yields whether the form is to be sent again once its user has signed in, which is no failure; `sendAgain` does so. */
  leaveToSignIn?: (error: unknown, sendAgain: () => Promise<boolean>) => Promise<boolean>;
}

/** Those of forms that run, by their names. */
// eslint-disable-next-line svelte/prefer-svelte-reactivity -- nothing is drawn from it
const sending = new Map<string, Action>();

/** Something that the user sets off and that can fail: one run at a time, and a message that stays until the next. */
export class Action {
  isRunning = $state(false);
  error = $state('');
  private name: string | undefined;
  private form: Form<never> | undefined;

  /**
   * For a form that its user may leave while it is sent, and open again before the answer: it shows the run that is under
   * way by that name, and cannot be sent a second time. `form` is the one that was opened last.
   */
  static ofForm<Result>(name: string, form: Form<Result>): Action {
    const action = sending.get(name) ?? new Action();
    return Object.assign(action, { name, form });
  }

  /** Never rejects; yields whether the step ran to its end. */
  async run(step: () => unknown, failure: string | ((error: unknown) => string)): Promise<boolean> {
    if (this.isRunning) return false;
    this.isRunning = true;
    this.error = '';
    if (this.name) sending.set(this.name, this);
    try {
      const result = await step();
      this.form?.onDone(result as never);
      return true;
    } catch (error) {
      if (await this.form?.leaveToSignIn?.(error, () => this.run(step, failure))) return false;
      this.error = typeof failure === 'string' ? failure : failure(error);
      if (this.form?.isSeen() === false) {
        tellFailure(utils.sanitizeHTML(this.error));
        this.dismiss();
      }
      return false;
    } finally {
      this.isRunning = false;
      if (this.name) sending.delete(this.name);
    }
  }

  readonly dismiss = (): void => void (this.error = '');
}
