import type { WhatsappNotificationPreferences } from "./whatsappPreferences";

/** The store's WhatsApp number, as the cloud's functions describe it. */
export interface WhatsappConnection {
  /** "action_required" means connected, but nothing is sent until somebody has fixed a problem. */
  status: "connected" | "action_required" | "disconnected";
  displayName?: string;
  verifiedName?: string;
  /** The telephone number with most of its digits hidden. */
  maskedPhone?: string;
  qualityRating?: string;
  tokenVerified?: boolean;
  webhookSubscribed?: boolean;
}

/** The settings for Meta's signup, where a store chooses its number. */
export interface WhatsappEmbeddedSignup {
  available: boolean;
  appId: string;
  configurationId: string;
}

/** One notice to a customer. */
export interface WhatsappNotificationRecord {
  id: string;
  eventType: string;
  status: string;
  attempts: number;
  /** Why the notice wasn't sent. */
  problem?: string;
}

export interface WhatsappConnectionStatus {
  connection: WhatsappConnection;
  preferences: WhatsappNotificationPreferences;
  embeddedSignup: WhatsappEmbeddedSignup;
  /** The latest notices, newest first. */
  recentNotifications: WhatsappNotificationRecord[];
}

/** A text that Meta has to approve before it can be used. */
export interface WhatsappMessageTemplate {
  name: string;
  languageCode: string;
  status: string;
  bodyParameterCount: number;
}

/** What Meta returns about the connected number, with the code that gives the cloud access to it. */
export interface WhatsappSignupResult {
  code: string;
  wabaId: string;
  phoneNumberId: string;
}
