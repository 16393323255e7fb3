import { utils } from '@kovraCore';
import { tellFailure } from '../../ui/tell-failure/index';

/** Those of forms that run, by their names. */
// eslint-disable-next-line svelte/prefer-svelte-reactivity -- nothing is drawn from it
const sending = new Map<string, Action>();

/** Something that the user sets off and that can fail: one run at a time, and a message that stays until the next. */
export class Action {
  isRunning = $state(false);
  error = $state('');
  private name: string | undefined;
  private onDone: ((result: never) => void) | undefined;
  private isSeen = () => true;

  /**
   * For a form that its user may leave while it is sent, and open again before the answer: it shows the run that is under
   * way by that name, and cannot be sent a second time. `onDone` of the form that was opened last gets what the step yields.
   * Where `isSeen`, by `watchPresence`, says that nobody looks at that form any more, a failure is told wherever they are.
   */
  static ofForm<Result>(name: string, isSeen: () => boolean, onDone: (result: Result) => void): Action {
    const action = sending.get(name) ?? new Action();
    return Object.assign(action, { name, isSeen, onDone });
  }

  /** Never rejects; yields whether the step ran to its end. */
  async run(step: () => unknown, failure: string | ((error: unknown) => string)): Promise<boolean> {
    if (this.isRunning) return false;
    this.isRunning = true;
    this.error = '';
    if (this.name) sending.set(this.name, this);
    try {
      const result = await step();
      this.onDone?.(result as never);
      return true;
    } catch (error) {
      this.error = typeof failure === 'string' ? failure : failure(error);
      if (!this.isSeen()) {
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
