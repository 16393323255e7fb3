import { onReturn } from '@kovraCore';

/** The picture that a component could not load; it gets another chance when the user returns or the line is back. */
export class FailedPicture {
  address = $state<string | null>();

  constructor() {
    $effect(() => onReturn(() => (this.address = undefined)));
  }
}
