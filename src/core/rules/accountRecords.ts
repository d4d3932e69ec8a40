import type { RestaurantStore } from "./restaurantMode";

/** The records of an account that every part of the application reads. Screens add what is theirs. */
export interface UserRecord {
  id: string;
  uid: string;
  /** "pending" marks a record that was never finished; "profile_invite" the one that an invited device makes for itself. */
  role: "master" | "pending" | "profile_invite" | "sales" | (string & {});
  storeId: string;
  name: string;
  email?: string;
  isOwner?: boolean;
  accountOwnerUid?: string;
  ownerUid?: string;
  createdAt?: string;
  updatedAt?: string;
  repairedPendingAt?: string;
  /** True for an account record that was made up without a network, from the store that was open last. */
  offlineHydrated?: boolean;
  profileInvite?: boolean;
}

export interface StoreRecord extends RestaurantStore {
  id: string;
  storeId?: string;
  name?: string;
  address?: string;
  primaryColor?: string;
  customLogo?: string;
  customLogoBg?: string;
  cashierMode?: boolean;
  profileSecurityMode?: string;
  countryCode?: string;
  countryName?: string;
  archived?: boolean;
  accountStoreStatus?: string;
  storeStatus?: string;
  businessOnboardingVersion?: number;
  businessOnboardingCompleted?: boolean;
  createdAt?: string;
  updatedAt?: string;
  /** Catalog, shipping, payments and more: each read by the part that owns it. */
  [setting: string]: unknown;
}

/** An account's entry in the makers' directory. */
export interface DeveloperClientRecord {
  id?: string;
  uid?: string;
  email?: string;
  name?: string;
  storeId?: string;
  primaryStoreId?: string;
  activeStoreId?: string;
  updatedAt?: string;
  validUntil?: string;
  [field: string]: unknown;
}
