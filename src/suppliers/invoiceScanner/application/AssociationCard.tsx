import { memo } from "react";
import { useStore } from "zustand";
import { formatMoney } from "../../../core/rules/money";
import type { InventoryProduct } from "../../../goods/model/productRecord";
import { findProductById } from "../../../goods/stock/findProduct";
import { formatWeightQuantity, isWeightPricedProduct } from "../../../goods/stock/productWeightPricing";
import { QuorviSelect } from "../../../ui/controls/QuorviSelect";
import { QuorviCheckbox } from "../../../ui/controls/QuorviToggles";
import { STATUS_TONES, type StatusTone } from "../../../ui/controls/statusTones";
import type { InvoiceDraftLine } from "../../invoiceReader/draftLine";
import type { InvoiceDirection } from "../../invoiceReader/limits";
import type { InvoiceLineMapping, MatchType } from "../scannerPanel";
import type { InvoiceScanner } from "../scannerState";
import { applyRestaurantWording, type InvoiceScannerPanelTexts } from "../scannerTexts";
import { answerPackageQuestion, changeMapping } from "./applicationSteps";
import { listStockParts } from "./invoiceProducts";
import { chooseStockPart, confirmAssociation, givesCodes, hasChosenProduct } from "./lineAssociation";
import { getAssociationCardId } from "./OpenPoint";
import { PackageQuestion } from "./PackageQuestion";
import { ProductChoice } from "./ProductChoice";
import { readPackageUnits } from "./packagedLines";

interface AssociationCardProps {
  scanner: InvoiceScanner;
  line: InvoiceDraftLine;
  /** The position of the line in the invoice. */
  index: number;
  products: readonly InventoryProduct[];
  direction: InvoiceDirection;
  /** What one of the invoice's units costs the store; 0 where no supplier has written it. */
  cost: number;
  texts: InvoiceScannerPanelTexts;
  restaurantMode: boolean;
}

/** Chooses the product of one line. There can be a hundred such cards, so a change in one doesn't redraw the others. */
export const AssociationCard = memo(function AssociationCard(props: AssociationCardProps) {
  const { scanner, line, index, products, direction, cost, texts, restaurantMode } = props;
  const mapping = useStore(scanner.store, ({ mappings }) => mappings[index]);
  if (!mapping) return null;
  const product = findProductById(products, mapping.productId);
  const parts = product ? listStockParts(product, direction) : [];
  const change = (fields: Partial<InvoiceLineMapping>) => changeMapping(scanner, index, fields);
  const { associationConfirmed, codesConfirmed, variantId, componentId } = mapping;
  const name = line.description || texts.itemFallback(index + 1);
  return (
    <article
      id={getAssociationCardId(index)}
      tabIndex={-1}
      aria-label={name}
      className="flex min-w-0 scroll-mb-32 flex-col gap-3 rounded-card border border-line p-3 [contain-intrinsic-block-size:auto_18rem] [content-visibility:auto]"
    >
      <header>
        <h3 className="wrap-anywhere font-semibold">{name}</h3>
        <p className="text-muted text-small tabular-nums">
          {quantityStyle.format(line.quantity ?? 0)} × {formatMoney(line.unitPrice ?? 0)} · {texts.internalCodeLabel}{" "}
          {line.sku || texts.emptyInternalCode}
        </p>
        {line.barcode && <p className="text-muted text-small">Codigo/lote: {line.barcode}</p>}
      </header>
      <ProductChoice
        products={products}
        product={product}
        mapping={mapping}
        direction={direction}
        texts={texts}
        onChange={change}
      />
      {product && parts.length > 0 && (
        <QuorviSelect
          value={variantId || componentId}
          placeholder="Confirma la variante"
          modalTitle="Confirma la variante"
          options={[
            { value: "", label: "Confirma la variante" },
            ...parts.map((part) => ({ value: part.id, label: texts.variantExistence(part) })),
          ]}
          onChange={(partId) => change(chooseStockPart(product, partId))}
        />
      )}
      {product && (
        <PackageQuestion
          mapping={mapping}
          product={product}
          quantity={line.quantity ?? 0}
          cost={cost}
          onAnswer={(units) => answerPackageQuestion(scanner, index, units)}
        />
      )}
      {direction === "inbound" && product && isWeightPricedProduct(product) && readPackageUnits(mapping) === 1 && (
        // The invoice may count in kilograms what the store counts in pounds.
        <p className="font-medium tabular-nums">
          Entran {formatWeightQuantity(line.quantity, product.weightPricingUnit)}.
        </p>
      )}
      <MatchNote mapping={mapping} unmatchedHelp={texts.unmatchedHelp} restaurantMode={restaurantMode} />
      <div>
        <QuorviCheckbox
          label="Confirmar asociacion"
          description={mapping.productId && "Quorvi aprendera esta relacion para futuras facturas."}
          checked={associationConfirmed}
          disabled={!hasChosenProduct(mapping)}
          onChange={({ target }) => change(confirmAssociation(target.checked))}
        />
        {givesCodes(line, mapping) && (
          <QuorviCheckbox
            label={texts.exactCodeConfirmation}
            checked={codesConfirmed}
            disabled={!associationConfirmed}
            onChange={({ target }) => change({ codesConfirmed: target.checked })}
          />
        )}
      </div>
    </article>
  );
});

const quantityStyle = new Intl.NumberFormat("es-CO", { maximumFractionDigits: 6 });

const MATCH_TONES: Partial<Record<MatchType, StatusTone>> = {
  code: "success",
  learned: "success",
  exact: "success",
  approximate: "warning",
};

interface MatchNoteProps {
  mapping: InvoiceLineMapping;
  unmatchedHelp: string;
  restaurantMode: boolean;
}

/** Explains why this product was proposed. */
function MatchNote({ mapping, unmatchedHelp, restaurantMode }: MatchNoteProps) {
  const { matchType, matchReason } = mapping;
  const explanation = matchType === "unmatched" ? unmatchedHelp : explainMatch(mapping);
  return (
    <div className={`rounded-control px-3 py-2 ${STATUS_TONES[MATCH_TONES[matchType] ?? "neutral"]}`}>
      <p className="font-medium">{applyRestaurantWording(matchReason, restaurantMode)}</p>
      {explanation && <p className="text-small">{explanation}</p>}
    </div>
  );
}

function explainMatch({ matchType, matchAmbiguous, matchConfidence, learnedConfirmations }: InvoiceLineMapping) {
  if (matchType === "learned") {
    return `Quorvi recuerda ${Math.max(1, learnedConfirmations)} confirmacion(es) anterior(es).`;
  }
  if (matchType !== "approximate") return "";
  if (matchConfidence === 0) return "Solo coincide el código del proveedor. Revisa la selección antes de confirmarla.";
  return matchAmbiguous
    ? "Hay candidatos parecidos. Revisa la seleccion antes de confirmarla."
    : `Similitud estimada: ${Math.round(matchConfidence * 100)}%.`;
}
