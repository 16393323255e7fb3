export interface DashboardRecord {
  id: string;
  /** The group of an organisation that it belongs to. */
  groupId: string;
  title: string;
  isPublic: boolean;
  createdByUserId: unknown;
  createdAt: Date;
  updatedAt: Date;
}

export type DashboardItemType =
  'view' | 'alert' | 'fav' | 'color_palette' | 'plugin' | 'upload' | 'dynamic_upload';

/** What the service keeps of an item itself; a copy is sent without it. */
export interface DashboardItemServiceFields {
  id: string;
  dashboardId: string;
  order: number;
  createdByUserId: unknown;
  createdAt: Date;
  updatedAt: Date;
  /** For alerts: the signed-in user hears of them. */
  dashboardAlertSubscribed?: boolean;
}

export interface DashboardItemContent {
  type: DashboardItemType;
  title: string;
  description?: string;
  /** Each type has fields of its own. */
  [field: string]: unknown;
}

export type DashboardItemRecord = DashboardItemServiceFields & DashboardItemContent;

export interface DashboardWithItems {
  dashboard: DashboardRecord;
  items: DashboardItemRecord[];
}

export interface OrganizationRecord {
  id: string;
  name: string;
  logoUrl?: string | null;
  groups: { id: string; name: string; isDefault?: boolean }[];
  [field: string]: unknown;
}

export interface OrganizationDashboardEntry {
  dashboard: DashboardRecord;
  organizationId: string;
}

export interface OrganizationTrash {
  items: DashboardItemRecord[];
  /** Some of the organisation's trash bins could not be read. */
  partial: boolean;
}
