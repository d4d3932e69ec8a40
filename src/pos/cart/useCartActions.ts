import { useMemo } from "react";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { findProductById } from "../../goods/stock/findProduct";
import type { CartLine, ProductSelection } from "../../sales/records/cartLine";
import { offerDish } from "../menu/menuOffer";
import { getSellableInventory } from "../sale/editedTransaction";
import { getPosService } from "../sale/posDerived";
import type { PosStores } from "../sale/posSaleState";
import { usePosStores } from "../state/PosSaleProvider";
import { changeKitchenDetails, type KitchenDetails } from "../tableService/kitchenDetails";
import { addProductToCart, addUnitsToLine } from "./addProductToCart";
import { changeCartLineQuantity, getCartLineKey } from "./cartLines";
import {
  type CampaignQuestion,
  type CartContext,
  type CartOutcome,
  type CartPrompt,
  splitCampaignQuestions,
} from "./cartOutcome";
import { changeCart, describeCartChange } from "./discounts/discountAgreement";
import { emptyCart } from "./emptyCart";
import { addManualCartItem, type TypedManualItem } from "./manual/addManualCartItem";
import { reportRefusedArticle, settleUnknownCode } from "./refusedArticles";
import { submitWeightEntry } from "./weightEntry";

export interface CartActions {
  /**
   * `isScanned` is true when a code was read: two that follow each other are two units, also with a question open. So is
   * whatever somebody has chosen in a dialog.
   */
  addProduct(product: InventoryProduct, selection?: ProductSelection, isScanned?: boolean): void;
  /** Takes a campaign, or "skip". The answer holds for all that waits for the same one. */
  answerCampaignPrice(decision: string): void;
  /** Closes its dialog, unless something is missing. */
  addManualItem(typed: TypedManualItem): void;
  changeQuantity(lineKey: string, delta: number): void;
  removeLine(line: CartLine): void;
  /** Changes the details of this many units of the line. */
  changeKitchenDetails(line: CartLine, details: KitchenDetails, units: number): void;
  setWeightInput(text: string): void;
  submitWeight(): void;
  /** Drops the open question, and shows again the one that it came up in. */
  closePrompt(): void;
  clearCart(): void;
}

/**
 * What a person does to the cart. Each action starts from the cart of that moment, so two quick taps are two units. An
 * answered question closes before its answer is added; one that stays open while things are added simply isn't closed.
 */
export function useCartActions(): CartActions {
  const stores = usePosStores();
  return useMemo(() => createCartActions(stores), [stores]);
}

function createCartActions(stores: PosStores): CartActions {
  const { sale, shell } = stores;

  function getContext(): CartContext {
    const { data, settings } = shell.getState();
    const { cart, paymentMethod, cartCampaignDecision, serviceMode, currentSeat } = sale.getState();
    return {
      cart,
      inventory: getSellableInventory(sale.getState(), data),
      restaurantMode: settings.restaurantMode,
      customOrdersEnabled: settings.customOrdersEnabled,
      campaigns: settings.promotionCampaignsEnabled ? settings.promotionCampaigns : [],
      paymentMethod,
      campaignDecision: cartCampaignDecision,
      seatLabel: getPosService(settings, serviceMode).tableOrderAllowed ? currentSeat : "",
    };
  }

  /**
   * The product as it can be sold now, with the units that a changed sale gives back. A question can stay open while the
   * kitchen runs out of a dish, and a code tells nothing of the menu.
   */
  function findOffer(product: InventoryProduct): InventoryProduct {
    const { data, settings } = shell.getState();
    const inventory = getSellableInventory(sale.getState(), data);
    const { serviceMode } = sale.getState();
    const isAsKnown = !settings.menu && inventory === data.activeInventory;
    const current = isAsKnown ? undefined : findProductById(inventory, product.id);
    if (!current) return product;
    return settings.menu ? offerDish(current, { menu: settings.menu, serviceMode, inventory }) : current;
  }

  function apply({ cart, prompt, message }: CartOutcome, isTap = false): void {
    // It would be on the receipt, but not in the sale.
    if (sale.getState().isProcessing) return;
    if (message) shell.getState().actions.showNotification(message.text, message.type);
    changeCart(stores, (state) => ({
      ...describeCartChange(state, cart),
      ...(prompt && prompt !== state.prompt && { prompt: layOver(prompt, state.prompt, isTap) }),
    }));
  }

  function addProduct(product: InventoryProduct, selection?: ProductSelection, isScanned?: boolean): void {
    const outcome = addProductToCart(getContext(), findOffer(product), selection);
    apply(outcome, !selection && !isScanned);
    if (outcome.prompt) return;
    if (!outcome.message && !isScanned) settleUnknownCode(sale);
    if (outcome.message && isScanned) reportRefusedArticle(sale, product.id, product.name);
  }

  function closePrompt(): void {
    sale.setState(({ prompt }) => ({ prompt: prompt?.behind ?? null }));
  }

  return {
    addProduct,
    answerCampaignPrice(decision) {
      const { asked, others } = splitCampaignQuestions(sale.getState().prompt);
      const [answered] = asked;
      sale.setState({ prompt: others, cartCampaignDecision: decision === "skip" ? "skip" : "apply" });
      for (const question of asked) {
        const { product, selection } = question;
        // What was read while the question was open may be refused only now.
        addProduct(
          product,
          question === answered ? { ...selection, campaignPriceDecision: decision } : selection,
          true,
        );
      }
    },
    addManualItem(typed) {
      const outcome = addManualCartItem(getContext(), typed, shell.getState().settings);
      apply(outcome);
      // What no code could bring into the cart is typed there.
      if (!outcome.message) {
        sale.setState(({ refusedArticles }) => ({ dialog: null, refusedArticles: refusedArticles.slice(0, -1) }));
      }
    },
    changeQuantity(lineKey, delta) {
      const change = delta > 0 ? addUnitsToLine : changeCartLineQuantity;
      const outcome = change(getContext(), lineKey, delta);
      apply(outcome);
      if (delta > 0 && !outcome.message) settleUnknownCode(sale);
    },
    removeLine(line) {
      apply(changeCartLineQuantity(getContext(), getCartLineKey(line), -line.quantity));
    },
    changeKitchenDetails(line, details, units) {
      apply({ cart: changeKitchenDetails(sale.getState().cart, line, details, units) });
    },
    setWeightInput(text) {
      sale.setState(({ prompt }) => (prompt?.kind === "weight" ? { prompt: { ...prompt, weightInput: text } } : {}));
    },
    submitWeight() {
      const { prompt } = sale.getState();
      if (prompt?.kind !== "weight") return;
      const outcome = submitWeightEntry(getContext(), prompt);
      if (outcome.prompt !== prompt) closePrompt();
      apply(outcome);
      if (!outcome.prompt && !outcome.message) settleUnknownCode(sale);
    },
    closePrompt,
    clearCart: () => emptyCart(stores),
  };
}

/** The question to show over an open one. The same question asked twice by a double tap stays a single one. */
function layOver(prompt: CartPrompt, open: CartPrompt | null, isTap: boolean): CartPrompt {
  const isSame = isTap && open?.kind === prompt.kind && open.product === prompt.product;
  if (!isSame && open?.kind === "campaign-price" && prompt.kind === open.kind) return waitBehind(prompt, open);
  return { ...prompt, behind: (isSame ? open.behind : open) ?? undefined };
}

/** One answer about campaign prices is enough for all, so what comes later waits behind the first question. */
const waitBehind = (later: CampaignQuestion, open: CampaignQuestion): CampaignQuestion => ({
  ...open,
  behind: open.behind?.kind === "campaign-price" ? waitBehind(later, open.behind) : { ...later, behind: open.behind },
});
