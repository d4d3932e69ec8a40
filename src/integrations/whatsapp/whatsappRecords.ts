import type { WhatsappNotificationPreferences } from "./whatsappPreferences";

/** What the cloud's functions tell of a store's number at WhatsApp. */
export interface WhatsappConnection {
  /** "action_required" is connected, and sends nothing until somebody has looked after it. */
  status: "connected" | "action_required" | "disconnected";
  displayName?: string;
  verifiedName?: string;
  /** Without most of its digits. */
  maskedPhone?: string;
  qualityRating?: string;
  tokenVerified?: boolean;
  webhookSubscribed?: boolean;
}

/** Which application asks Meta's people for a number, and how. */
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
  /** Why it wasn't sent. */
  problem?: string;
}

export interface WhatsappConnectionStatus {
  connection: WhatsappConnection;
  preferences: WhatsappNotificationPreferences;
  embeddedSignup: WhatsappEmbeddedSignup;
  /** The newest first. */
  recentNotifications: WhatsappNotificationRecord[];
}

/** A text for which Meta has to give its approval. */
export interface WhatsappMessageTemplate {
  name: string;
  languageCode: string;
  status: string;
  bodyParameterCount: number;
}

/** What Meta tells of the number that was connected, and the code by which the cloud gets access to it. */
export interface WhatsappSignupResult {
  code: string;
  wabaId: string;
  phoneNumberId: string;
}
