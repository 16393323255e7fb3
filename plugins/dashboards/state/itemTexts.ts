/*
 * Checks and shortens the texts of a dashboard's items. The checks trim before they measure, so
 * outer spaces neither count towards a limit nor make a text valid. A title's message comes before
 * a description's, and a description may be empty unless the type is an alert.
 */
import { trans, utils } from '@kovraCore';

export const longestTitle = 40;
export const longestDescription = 400;

const { t } = trans;

/** Like the other checks, it yields the message for the user, or null where all is well. */
export function validateItemTitle(title: string): string | null {
  if (title.trim().length > longestTitle) return t.DASHBOARDS_TITLE_TOO_LONG_ERROR;
  return title.trim() ? null : t.DASHBOARDS_TITLE_EMPTY_ERROR;
}

export function validateAlertDescription({ description }: { description: string }): string | null {
  return description.trim() ? null : t.ALERT_VALIDATION_DESCRIPTION_REQUIRED;
}

export function validateItemDescription(description: string, type: string): string | null {
  if (description.trim().length > longestDescription) return t.DASHBOARDS_DESC_TOO_LONG_ERROR;
  return type === 'alert' ? validateAlertDescription({ description }) : null;
}

export function validateItemText(title: string, description: string, type: string): string | null {
  return validateItemTitle(title) ?? validateItemDescription(description, type);
}

/**
 * The cut at 37 leaves room for the three dots within the limit of 40. A title of exactly 40 stays
 * whole, a blank one becomes empty, and undefined stays undefined.
 */
export function truncateItemTitle(title: string | undefined): string | undefined {
  const text = title?.trim();
  return text && text.length > longestTitle ? `${utils.sliceText(text, 0, longestTitle - 3)}...` : text;
}

export const preferFittingTitle = (title: string, shorter: string): string =>
  title.length <= longestTitle ? title : shorter;
