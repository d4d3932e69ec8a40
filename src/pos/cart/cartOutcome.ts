import type { InventoryProduct } from "../../goods/model/productRecord";
import type { CartLine, ProductSelection } from "../../sales/records/cartLine";
import type { PromotionCampaign } from "../promotions/promotionCampaigns";

/** A campaign that would price one unit lower. */
export interface CampaignPriceOption {
  campaign: PromotionCampaign;
  discountAmount: number;
  price: number;
}

/** Something that a campaign would price lower, and the campaigns that would. */
export interface CampaignChoice {
  selectionKey: string;
  productName: string;
  quantity: number;
  options: readonly CampaignPriceOption[];
}

/**
 * A question that has to be answered before a product can go into the cart. Its answer asks for the product again. One
 * that comes up inside another keeps it behind itself, and gives the screen back when it closes.
 */
export type CartPrompt = CartQuestion & { behind?: CartPrompt };

type CartQuestion =
  | {
      kind: "configurator";
      product: InventoryProduct;
      variantId: string;
      addonIds: string[];
      customOptions: NonNullable<ProductSelection["customOptions"]>;
    }
  | { kind: "code-choice"; product: InventoryProduct; selection: ProductSelection; variantId?: string }
  | {
      kind: "weight";
      product: InventoryProduct | CartLine;
      selection: ProductSelection | null;
      cartKey: string;
      weightInput: string;
    }
  | {
      kind: "campaign-price";
      product: InventoryProduct;
      selection: ProductSelection;
      options: CampaignPriceOption[];
      productName: string;
      /** The campaign that is chosen to begin with. */
      decision: string;
    };

export type CampaignQuestion = Extract<CartPrompt, { kind: "campaign-price" }>;

/** Takes the questions about campaign prices out of those that are open. The first of them is the one on the screen. */
export function splitCampaignQuestions(prompt: CartPrompt | null | undefined): {
  asked: CampaignQuestion[];
  others: CartPrompt | null;
} {
  if (!prompt) return { asked: [], others: null };
  const { asked, others } = splitCampaignQuestions(prompt.behind);
  if (prompt.kind === "campaign-price") return { asked: [prompt, ...asked], others };
  return { asked, others: asked.length > 0 ? { ...prompt, behind: others ?? undefined } : prompt };
}

/** What the rules of the cart read. */
export interface CartContext {
  cart: CartLine[];
  inventory: readonly InventoryProduct[];
  restaurantMode: boolean;
  customOrdersEnabled: boolean;
  /** The campaigns; none if they are switched off. */
  campaigns: readonly PromotionCampaign[];
  paymentMethod: string;
  campaignDecision: "" | "apply" | "skip";
  /** Seat at a restaurant's table that what is added goes to. */
  seatLabel?: string;
}

/** The result of a change to the cart. After a refusal it is the same cart, with an error as its message. */
export interface CartOutcome {
  cart: CartLine[];
  prompt?: CartPrompt;
  message?: { text: string; type: "error" | "warning" | "success" };
}

/** Leaves the cart as it is, and says why: in a restaurant's words, or in a shop's. */
export function refuse(
  { cart, restaurantMode }: CartContext,
  shopText: string,
  restaurantText = shopText,
): CartOutcome {
  return { cart, message: { text: restaurantMode ? restaurantText : shopText, type: "error" } };
}

/** As `refuse`, and names the product: whoever reads one code after the other looks at none of the articles. */
export function refuseProduct(
  context: CartContext,
  { name }: Pick<InventoryProduct, "name">,
  shopText: string,
  restaurantText: string,
): CartOutcome {
  return refuse(context, `${shopText}: ${name}`, `${restaurantText}: ${name}`);
}
