const refuse = (event: DragEvent) => {
  const { dataTransfer, target } = event;
  // Who takes the file has said so by now. A file field does without.
  if (event.defaultPrevented || !dataTransfer?.types.includes('Files')) return;
  if (target instanceof Element && target.closest('input[type=file]')) return;
  event.preventDefault();
  dataTransfer.dropEffect = 'none';
};

/** A file that is dropped beside the place that takes it stays where it is: browsers would open it in place of the app. */
export function init(): void {
  addEventListener('dragover', refuse);
}
