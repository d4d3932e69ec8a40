/*
 * Shows the question that waits in the sale store, and nothing if there is none. An answer clears
 * the question and loads the order with the question's own options and what was decided; closing
 * only clears it, so the order stays out of the cart. Which prompt appears depends on the
 * question's kind.
 */
import { useState } from "react";
import { getCatalogOrderBuyerName } from "../../customers/buyer";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { ModalActions } from "../../ui/modal/ModalActions";
import { QuorviModal } from "../../ui/modal/QuorviModal";
import { CampaignPricePrompt } from "../cart/CampaignPricePrompt";
import { usePosSale, usePosStores } from "../state/PosSaleProvider";
import type { CatalogOrderQuestion } from "./catalogOrderQuestion";
import { loadCatalogOrderIntoCart } from "./loadCatalogOrder";

/** Asks what has to be known before an order comes into the cart. */
export function CatalogOrderQuestions() {
  const question = usePosSale(({ catalogOrderQuestion }) => catalogOrderQuestion);
  if (!question) return null;
  // The key starts the price prompt afresh for another order. Its decisions are worked out once,
  // when it mounts, and would otherwise still be those of the order before.
  return question.kind === "combine" ? (
    <CombinePrompt question={question} />
  ) : (
    <CampaignPrompt key={question.order.id} question={question} />
  );
}

/**
 * Narrows the question to one kind, so that `choices` can be read only where the prices are asked
 * about.
 */
type Question<Kind> = { question: Extract<CatalogOrderQuestion, { kind: Kind }> };

/** For an order without products: those in the cart may be the ones that its buyer wants. */
function CombinePrompt({ question: { order, options } }: Question<"combine">) {
  const stores = usePosStores();
  // Counts lines, not units: three pieces of one product in a single line read as "el producto".
  const count = usePosSale(({ cart }) => cart.length);
  const cancel = () => stores.sale.setState({ catalogOrderQuestion: null });
  const combine = () => {
    // Cleared before loading, since the loading may put a question of its own in the store, which
    // would be wiped out if this came after.
    cancel();
    loadCatalogOrderIntoCart(stores, order, { ...options, combineWithCurrentCart: true });
  };
  return (
    <QuorviModal
      isOpen
      onClose={cancel}
      closeOnBackdrop={false}
      title="Combinar con el carrito"
      maxWidth="sm:max-w-md"
      zIndex="z-400"
      backLayerId="pos:catalog-orders:combine"
      backLayerLabel="Combinar pedido con carrito"
      backLayerPriority={930}
    >
      <p>
        Este registro no trae productos. ¿Deseas conservar {count === 1 ? "el producto" : `los ${count} productos`} del
        carrito y cargar los datos de {getCatalogOrderBuyerName(order) || "el cliente del registro"}?
      </p>
      <ModalActions className="mt-5">
        <QuorviSecondaryButton onClick={cancel}>Cancelar</QuorviSecondaryButton>
        <QuorviPrimaryButton onClick={combine}>Combinar</QuorviPrimaryButton>
      </ModalActions>
    </QuorviModal>
  );
}

/**
 * Each choice begins with its first campaign, or with "skip" if it has none: with c1 and c2 for a,
 * and nothing for b, the decisions are a: c1 and b: "skip".
 */
function CampaignPrompt({ question: { order, options, choices } }: Question<"campaign-prices">) {
  const stores = usePosStores();
  // The cheapest comes first.
  const [decisions, setDecisions] = useState(() =>
    Object.fromEntries(
      choices.map(({ selectionKey, options: [cheapest] }) => [selectionKey, cheapest?.campaign.id ?? "skip"]),
    ),
  );
  const answer = (applies: boolean) => {
    stores.sale.setState({ catalogOrderQuestion: null });
    // Declining overrides whatever was selected. Each choice gets its own "skip", so none is left
    // undecided.
    const skipped = Object.fromEntries(choices.map(({ selectionKey }) => [selectionKey, "skip"]));
    const publicFormCampaignDecisions = applies ? decisions : skipped;
    const cartCampaignDecision = applies ? "apply" : "skip";
    // The answers come after the spread, so they replace older decisions among the options.
    loadCatalogOrderIntoCart(stores, order, { ...options, publicFormCampaignDecisions, cartCampaignDecision });
  };
  return (
    <CampaignPricePrompt
      choices={choices}
      decisions={decisions}
      onSelect={(selectionKey, decision) => setDecisions((made) => ({ ...made, [selectionKey]: decision }))}
      onConfirm={answer}
      onClose={() => stores.sale.setState({ catalogOrderQuestion: null })}
    />
  );
}
