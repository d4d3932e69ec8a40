/*
 * Asks whether a product goes into the cart at a campaign's price, and at which one. The campaign
 * marked in the list is local state until a button is pressed; the answer then travels as
 * campaignPriceDecision in a second addProduct call for the same product and selection. Closing
 * the dialog adds nothing.
 */
import { useState } from "react";
import { formatMoney } from "../../../core/rules/money";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { ModalActions } from "../../../ui/modal/ModalActions";
import { QuorviModal } from "../../../ui/modal/QuorviModal";
import type { CartPrompt } from "../../cart/cartOutcome";
import { useCartActions } from "../../cart/useCartActions";

/** Asked once for a cart: the answer holds for what is added after it, too. */
export function CampaignPricePrompt({ prompt }: { prompt: Extract<CartPrompt, { kind: "campaign-price" }> }) {
  const { addProduct, closePrompt } = useCartActions();
  // The prompt's decision is only the first value. A prompt for another product needs a newly
  // mounted component, or the earlier choice stays marked.
  const [campaignId, setCampaignId] = useState(prompt.decision);
  // Takes a campaign's id or "skip". The rest of the selection is spread in first, so a variant
  // chosen earlier is kept.
  const answer = (campaignPriceDecision: string) => {
    // Closed before the product is added: in the other order, a question raised by addProduct
    // could be closed along with this one.
    closePrompt();
    addProduct(prompt.product, { ...prompt.selection, campaignPriceDecision });
  };
  // Tapping a campaign only marks it. "Sí, aplicar" sends the marked id, and "No" sends "skip"
  // whatever is marked.
  return (
    <QuorviModal
      isOpen
      onClose={closePrompt}
      title="¿Aplicar precios de campaña?"
      backLayerId="pos:campaign-price"
      backLayerLabel="Precios de campaña"
      backLayerPriority={1_500}
    >
      <p className="text-muted">
        Se recordará tu respuesta para este carrito. Si eliges Sí, los próximos productos que agregues recibirán su
        campaña disponible con mayor descuento. Puedes cambiarla o quitarla tocando el producto.
      </p>
      <h3 className="mt-4 mb-2 font-medium text-input">{prompt.productName}</h3>
      <div className="flex flex-col gap-2">
        {prompt.options.map(({ campaign, price, discountAmount }) => (
          <button
            key={campaign.id}
            type="button"
            aria-pressed={campaign.id === campaignId}
            onClick={() => setCampaignId(campaign.id)}
            className="flex min-h-11 items-center gap-3 rounded-control border border-line px-3 py-2 text-left tabular-nums hover:border-ink aria-pressed:border-ink aria-pressed:bg-ink aria-pressed:text-app"
          >
            <span className="min-w-0 flex-1 font-medium">{campaign.name}</span>
            <span className="text-right">
              <span className="block font-semibold">{formatMoney(price)}</span>
              <span className="block text-caption opacity-75">−{formatMoney(discountAmount)} en esta línea</span>
            </span>
          </button>
        ))}
      </div>
      <ModalActions className="mt-5">
        <QuorviSecondaryButton onClick={() => answer("skip")}>No</QuorviSecondaryButton>
        <QuorviPrimaryButton onClick={() => answer(campaignId)}>Sí, aplicar</QuorviPrimaryButton>
      </ModalActions>
    </QuorviModal>
  );
}
