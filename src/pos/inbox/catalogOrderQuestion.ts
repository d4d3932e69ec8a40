import type { StoreRow } from "../../core/rules/storeRow";
import type { CampaignChoice } from "../cart/cartOutcome";

/** By selection key: a campaign's id, or "skip". */
export type FormCampaignDecisions = Readonly<Record<string, string>>;

/** How what a buyer has sent comes into the cart. */
export interface LoadOptions {
  /** It was deleted on this device: the cloud hears nothing of it. */
  fromDeletedHistory?: boolean;
  /** Somebody wants to correct it, and sees by themselves what is missing. */
  editMode?: boolean;
  /** The cart's lines stay, and get this buyer. */
  combineWithCurrentCart?: boolean;
  publicFormCampaignDecisions?: FormCampaignDecisions;
  /** The same for whatever else comes into the cart with it. */
  cartCampaignDecision?: "apply" | "skip";
}

/** What has to be answered before the order can come into the cart. The answer loads it again. */
export type CatalogOrderQuestion = { order: StoreRow; options: LoadOptions } & (
  | { kind: "combine" }
  | { kind: "campaign-prices"; choices: readonly CampaignChoice[] }
);
