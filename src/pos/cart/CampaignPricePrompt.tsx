import { formatMoney } from "../../core/rules/money";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { ModalActions } from "../../ui/modal/ModalActions";
import { QuorviModal } from "../../ui/modal/QuorviModal";
import type { CampaignChoice } from "./cartOutcome";

interface CampaignPricePromptProps {
  choices: readonly CampaignChoice[];
  /** The decision for each choice, by its key: a campaign's id, or "skip". */
  decisions: Readonly<Record<string, string>>;
  onSelect: (selectionKey: string, decision: string) => void;
  onConfirm: (applies: boolean) => void;
  onClose: () => void;
}

/** Asks once for each cart whether campaign prices apply. The answer also holds for what is added later. */
export function CampaignPricePrompt({ choices, decisions, onSelect, onConfirm, onClose }: CampaignPricePromptProps) {
  return (
    <QuorviModal
      isOpen
      onClose={onClose}
      title="¿Aplicar precios de campaña?"
      backLayerId="pos:campaign-price"
      backLayerLabel="Precios de campaña"
      backLayerPriority={1_500}
    >
      <p className="text-muted">
        Se recordará tu respuesta para este carrito. Si eliges Sí, los próximos productos que agregues recibirán su
        campaña disponible con mayor descuento. Puedes cambiarla o quitarla tocando el producto.
      </p>
      {choices.map((choice) => (
        <CampaignOptions
          key={choice.selectionKey}
          choice={choice}
          decision={decisions[choice.selectionKey]}
          canSkip={choices.length > 1}
          onSelect={(decision) => onSelect(choice.selectionKey, decision)}
        />
      ))}
      <ModalActions className="mt-5">
        <QuorviSecondaryButton onClick={() => onConfirm(false)}>No</QuorviSecondaryButton>
        <QuorviPrimaryButton onClick={() => onConfirm(true)}>Sí, aplicar</QuorviPrimaryButton>
      </ModalActions>
    </QuorviModal>
  );
}

interface CampaignOptionsProps {
  choice: CampaignChoice;
  decision: string | undefined;
  /** False for a single product, where "No" means the same. */
  canSkip: boolean;
  onSelect: (decision: string) => void;
}

const OPTION =
  "flex min-h-11 items-center gap-3 rounded-control border border-line px-3 py-2 text-left tabular-nums hover:border-ink aria-pressed:border-chosen aria-pressed:bg-chosen aria-pressed:text-on-chosen";

function CampaignOptions({ choice, decision, canSkip, onSelect }: CampaignOptionsProps) {
  const { productName, quantity, options } = choice;
  return (
    <section className="mt-4">
      <h3 className="mb-2 font-medium text-input">
        {productName}
        {quantity > 1 && ` · ${quantity} unidades`}
      </h3>
      <div className="flex flex-col gap-2">
        {options.map(({ campaign, price, discountAmount }) => (
          <button
            key={campaign.id}
            type="button"
            aria-pressed={campaign.id === decision}
            onClick={() => onSelect(campaign.id)}
            className={OPTION}
          >
            <span className="min-w-0 flex-1 font-medium">{campaign.name}</span>
            <span className="text-right">
              <span className="block font-semibold">{formatMoney(price)}</span>
              <span className="block text-caption opacity-75">−{formatMoney(discountAmount)} en esta línea</span>
            </span>
          </button>
        ))}
        {canSkip && (
          <button type="button" aria-pressed={decision === "skip"} onClick={() => onSelect("skip")} className={OPTION}>
            Sin campaña para este producto
          </button>
        )}
      </div>
    </section>
  );
}
