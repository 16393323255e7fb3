/**
 * Small builders that return HTML strings, joined without separators so that callers can chain
 * them with +. Nothing is escaped, which lets callers nest strong text and links inside, but means
 * that literal ampersands and angle brackets must arrive as entities. The list of terms is made
 * through the plain list.
 */
export const paragraphs = (...texts: string[]) => texts.map((text) => `<p>${text}</p>`).join('');

export const list = (...items: string[]) => `<ul>${items.map((item) => `<li>${item}</li>`).join('')}</ul>`;

/** A list of what each term means. */
export const terms = (meanings: Record<string, string>) =>
  list(...Object.entries(meanings).map(([term, meaning]) => `<strong>${term}</strong>: ${meaning}`));

/**
 * The address stands in a quoted attribute as it is, so it must not contain a double quote.
 * Attributes for opening a new window are not set here; the filter adds them.
 */
export const link = (address: string, text: string) => `<a href="${address}">${text}</a>`;
