/** The trash bin of a group has this and the group's id as its id. */
export const trashPrefix = 'trash-';

export interface Item {
  id: string;
  /** Where it lies: a dashboard, or the trash bin of a group. */
  dashboardId: string;
  /** For what lies in a trash bin: where it goes back to. */
  formerDashboardId?: string;
  /** For uploads: their file in the upload service. */
  fileId?: string;
  order: number;
  type: string;
  createdByUserId: number;
  createdAt: string;
  updatedAt: string;
  [field: string]: unknown;
}
