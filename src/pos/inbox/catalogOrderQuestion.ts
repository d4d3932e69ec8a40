import type { StoreRow } from "../../core/rules/storeRow";
import type { CampaignChoice } from "../cart/cartOutcome";

/** Decisions by selection key: a campaign's id, or "skip". */
export type FormCampaignDecisions = Readonly<Record<string, string>>;

/** How a buyer's order is loaded into the cart. */
export interface LoadOptions {
  /** True if the order was deleted on this device: then the cloud isn't told. */
  fromDeletedHistory?: boolean;
  /** True if somebody wants to correct the order, and sees what is missing. */
  editMode?: boolean;
  /** The cart's lines stay, and get this buyer. */
  combineWithCurrentCart?: boolean;
  publicFormCampaignDecisions?: FormCampaignDecisions;
  /** The decision for everything else that comes into the cart with it. */
  cartCampaignDecision?: "apply" | "skip";
}

/** A question that has to be answered before the order comes into the cart. The answer loads it again. */
export type CatalogOrderQuestion = { order: StoreRow; options: LoadOptions } & (
  | { kind: "combine" }
  | { kind: "campaign-prices"; choices: readonly CampaignChoice[] }
);
