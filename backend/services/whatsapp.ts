import type { ChosenTemplate } from "../../src/integrations/whatsapp/whatsappPreferences";
import type { WhatsappEmbeddedSignup, WhatsappMessageTemplate } from "../../src/integrations/whatsapp/whatsappRecords";

/**
 * Meta, which sends a store's notices from the store's own number at WhatsApp. It refuses as "UNAVAILABLE" what can be
 * asked again a little later, and for the reason `PERMISSION_LOST` (`../whatsapp/connections.ts`) what comes with a
 * token that isn't accepted any more.
 */
export interface Whatsapp {
  /** The application by which Quorvi asks stores for their number, in Meta's own window. */
  signup: Pick<WhatsappEmbeddedSignup, "appId" | "configurationId">;
  /** Exchanges the code from that window for a token. A code works once, and only for the number that was chosen. */
  openAccount(code: string, chosen: WhatsappNumber): Promise<{ account: WhatsappAccount; token: string }>;
  findAccount(access: WhatsappAccess): Promise<WhatsappAccount>;
  sendMessage(message: WhatsappMessage, access: WhatsappAccess): Promise<void>;
  /** Gives the token back. Nobody can write with it from then on. */
  returnToken(access: WhatsappAccess): Promise<void>;
}

/** A number, by its ids at Meta. */
export interface WhatsappNumber {
  wabaId: string;
  phoneNumberId: string;
}

export interface WhatsappAccess extends WhatsappNumber {
  token: string;
}

export interface WhatsappAccount extends WhatsappNumber {
  /** The name that customers see. */
  name: string;
  /** Only digits, with the country's code. */
  phone: string;
  qualityRating: string;
  /** True if Meta reports what becomes of each message. */
  webhookSubscribed: boolean;
  templates: WhatsappMessageTemplate[];
}

export interface WhatsappMessage {
  /** The phone number: only digits, with the country's code. */
  to: string;
  template: ChosenTemplate;
  /** What the template's gaps are filled with, in their order. */
  parameters: readonly string[];
}
