/*
 * Shows the dialog for incoming goods. The outer component finds the current product and decides
 * between a plain notice and the intake form. The form keeps its state in one hook, whose result
 * is shared with the code section and the follow-up prompts, so quantity, variant and codes are
 * submitted together. Scanned codes pass through the scanning hook, which sends those of another
 * product to a different callback. The code section exists only outside restaurant mode and for
 * goods that aren't received as components.
 */
import { ScanBarcode } from "lucide-react";
import { type ReactNode, useState } from "react";
import { COOKED_BY_MENU, type DishNotes, isCookedByMenu, readByMenu } from "../../goods/menu/dishRecipe";
import type { InventoryProduct, ProductVariant } from "../../goods/model/productRecord";
import { getSelectableVariants, getVariantKey } from "../../goods/model/selectableVariants";
import { getEffectiveProductStock } from "../../goods/stock/componentStock";
import {
  formatWeightQuantity,
  isKeptInWholeUnits,
  isWeightPricedProduct,
  labelWithUnit,
} from "../../goods/stock/productWeightPricing";
import { LabelledField } from "../../ui/controls/LabelledField";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviSelect } from "../../ui/controls/QuorviSelect";
import { UnitStepper } from "../../ui/controls/UnitStepper";
import { FormDialog } from "../../ui/modal/FormDialog";
import { QuorviModal, type QuorviModalProps } from "../../ui/modal/QuorviModal";
import { InventoryScanner } from "../scanning/InventoryScanner";
import { ScanTypeChooser } from "../scanning/ScanDialogs";
import { SuggestedCodeField } from "../scanning/SuggestedCodeField";
import { useCodeScanning } from "../scanning/useCodeScanning";
import { findChosenVariant, isReceivedInComponents } from "../stock/intake/addStockForm";
import type { AddStockShell } from "../stock/intake/submitAddStock";
import { AddStockPrompts } from "./AddStockPrompts";
import { getAddStockTexts } from "./addStockTexts";
import { type AddStock, useAddStock } from "./useAddStock";

interface AddStockDialogProps extends AddStockShell, DishNotes {
  /** The product as it was when the dialog opened. */
  opened: InventoryProduct;
  /**
   * "qr" and "both" are used as they are. With other values the scanner looks at whether the
   * products have QR codes.
   */
  scannerModeSetting: string;
  onClose: () => void;
}

/**
 * Takes in goods. Of a dish that is cooked by the menu's recipes it only tells how many portions there are: they come in
 * as ingredients.
 */
export default function AddStockDialog({ opened, restaurant, ...props }: AddStockDialogProps) {
  // The restaurant is taken out of the props before, as only the menu check and the stock shown
  // here need it.
  const { inventory, restaurantMode, onClose } = props;
  // Looked up in each render, so that the stock shown follows the inventory while the dialog is
  // open. If the product is no longer listed, the one from the opening is used.
  const product = inventory.find(({ id }) => id === opened.id) ?? opened;
  const kitchen = { restaurant, inventory };
  const texts = getAddStockTexts(restaurantMode);
  const modal = {
    title: texts.title,
    mobileFull: true,
    backLayerId: "inventory:availability-update",
    backLayerLabel: texts.title,
    backLayerPriority: 860,
    onClose,
  };
  // Built once for both outcomes. The product is read by the menu first, so that the stock of a
  // cooked dish is told in portions.
  const stocked = (
    <div className="rounded-card border border-line bg-surface-2 px-3 py-2">
      <p className="text-muted text-small">{texts.product}</p>
      <p className="font-semibold">{product.name}</p>
      <p className="text-small tabular-nums">
        {texts.stock}: {writeUnits(product, getEffectiveProductStock(readByMenu(product, kitchen), inventory))}
      </p>
    </div>
  );
  // The form with its hooks is a component of its own, so this choice can change between renders
  // without breaking the order of hooks. If the dish becomes cooked by the menu, what was typed is
  // dropped.
  if (!isCookedByMenu(product, kitchen)) {
    return <IntakeForm {...props} product={product} modal={modal} stocked={stocked} />;
  }
  return (
    <QuorviModal {...modal} isOpen bodyClassName="flex flex-col gap-4">
      {stocked}
      <p className="text-muted text-small">{COOKED_BY_MENU}</p>
    </QuorviModal>
  );
}

interface IntakeFormProps extends Omit<AddStockDialogProps, "opened" | "restaurant"> {
  product: InventoryProduct;
  modal: Omit<QuorviModalProps, "isOpen" | "onClose">;
  /** The product's name and stock. */
  stocked: ReactNode;
}

/** Asks how many units came in, of which variant, and under which code. */
function IntakeForm({ product, modal, stocked, scannerModeSetting, onClose, ...shell }: IntakeFormProps) {
  const { inventory, restaurantMode } = shell;
  // The one place where the form's state lives. The code section and the prompts get this same
  // object and keep no copy of the form.
  const intake = useAddStock(product, shell, onClose);
  const { form, change, isSaving, submit } = intake;
  const texts = getAddStockTexts(restaurantMode);
  // Depends on the chosen variant, so it can change while the form is open. Then the code section
  // disappears and its scanner stops listening, but codes already taken stay in the form's state.
  const isMadeOfComponents = isReceivedInComponents(product, findChosenVariant(product, form.variantId));
  // Weighed goods can be taken in from 0.001 with decimals, others from 1.
  const isWeighed = isWeightPricedProduct(product);
  const quantityLabel = labelWithUnit(texts.quantity, product);
  // Empty for a product without variants, which hides the choice.
  const variants = getSelectableVariants(product);
  return (
    <>
      <FormDialog
        {...modal}
        marks={{ "data-quorvi-add-stock-form": "true" }}
        submitLabel={isSaving ? "Guardando..." : texts.save}
        isSaving={isSaving}
        onSubmit={() => submit()}
        onClose={onClose}
      >
        {stocked}
        {variants.length > 0 && (
          <LabelledField label={texts.variant}>
            <QuorviSelect
              ariaLabel={texts.variant}
              modalTitle={texts.chooseVariant}
              value={form.variantId}
              onChange={(variantId) => change({ variantId })}
              options={variants.map((variant) => {
                // Shown in the option itself, so that the stock of each variant can be compared
                // before choosing.
                const stock = describeVariantStock(product, variant, inventory);
                return { value: getVariantKey(variant), label: `${variant.name} · ${texts.variantStock} ${stock}` };
              })}
            />
          </LabelledField>
        )}
        <LabelledField label={quantityLabel}>
          <UnitStepper
            name={product.name}
            labels={{ less: "Restar cantidad", amount: quantityLabel, more: "Sumar cantidad" }}
            min={isWeighed ? 0.001 : 1}
            allowDecimal={isWeighed}
            isCount={isKeptInWholeUnits(product)}
            value={form.quantity}
            onChange={(quantity) => change({ quantity })}
          />
        </LabelledField>
        {isMadeOfComponents && (
          <p className="text-muted text-small">
            Ingresa los productos completos. Quorvi sumará automáticamente las cantidades correspondientes a cada
            componente de la receta.
          </p>
        )}
        {!restaurantMode && !isMadeOfComponents && (
          <>
            <p className="rounded-control bg-surface-2 px-3 py-2 text-small">
              ¿Lo acabas de comprar? Regístralo en Proveedores → Entrada, y no aquí: allí sale el pago.
            </p>
            <IntakeCodeSection
              product={product}
              intake={intake}
              shell={shell}
              scannerModeSetting={scannerModeSetting}
            />
          </>
        )}
      </FormDialog>
      <AddStockPrompts product={product} intake={intake} />
    </>
  );
}

interface IntakeCodeSectionProps {
  product: InventoryProduct;
  /**
   * Shared with the form around it: a code that is read here is submitted with the quantity typed
   * there.
   */
  intake: AddStock;
  shell: AddStockShell;
  scannerModeSetting: string;
}

/** The codes of the new units. While this section is shown, it receives what a scanner reads. */
function IntakeCodeSection({ product, intake, shell, scannerModeSetting }: IntakeCodeSectionProps) {
  const { inventory, askToOpen } = shell;
  const { form, change, takeCode, question, isSaving } = intake;
  // Kept here and not in the scanning hook, because the question comes before any camera is
  // opened.
  const [isChoosingScan, setIsChoosingScan] = useState(false);
  // Until continuous reading is chosen, a connected reader also works in single mode. The choice
  // outlasts the camera: after "multi" and closing it, the reader still reads continuously. The
  // product's own id is passed so that its codes aren't taken for those of another product. The
  // connected reader rests while the scan type is chosen, the form is saving or a question is
  // open.
  const scanning = useCodeScanning({
    inventory,
    productId: product.id,
    beginsContinuous: false,
    isPaused: isChoosingScan || isSaving || question !== undefined,
    onCode: takeCode,
    onCodeOfOther: askToOpen,
  });
  return (
    <div className="flex flex-col gap-2">
      <SuggestedCodeField
        label="Código exacto opcional"
        placeholder="Manual o escaneado"
        value={form.code}
        onType={(code) => change({ code })}
        inventory={inventory}
        productId={product.id}
        onChoose={(code) => change({ code })}
      >
        <QuorviSecondaryButton
          icon={ScanBarcode}
          aria-label="Escanear"
          className="shrink-0"
          onClick={() => setIsChoosingScan(true)}
        />
      </SuggestedCodeField>
      {form.codes.length > 0 && (
        <div className="rounded-card border border-line px-3 py-2">
          <p className="font-medium text-small">Códigos escaneados</p>
          <ul>
            {form.codes.map(({ code, quantity }) => (
              <li key={code} className="flex justify-between gap-3 py-1">
                <span className="break-all font-mono">{code}</span>
                <span className="tabular-nums">{quantity}</span>
              </li>
            ))}
          </ul>
        </div>
      )}
      <p className="text-muted text-small">
        Si agregas un código, Quorvi suma esa cantidad al código exacto del producto o de la variable seleccionada. Si
        lo dejas vacío, suma al stock general.
      </p>
      {isChoosingScan && (
        <ScanTypeChooser
          onChoose={(type) => {
            // Both changes land in one render, so the camera replaces the question directly. While
            // the camera is open, the connected reader is off.
            setIsChoosingScan(false);
            scanning.openInventoryScanner(type);
          }}
          onClose={() => setIsChoosingScan(false)}
        />
      )}
      {scanning.isCameraOpen && (
        <InventoryScanner
          scanning={scanning}
          inventory={inventory}
          productId={product.id}
          form={product}
          scannerModeSetting={scannerModeSetting}
        />
      )}
    </div>
  );
}

function describeVariantStock(
  product: InventoryProduct,
  variant: ProductVariant,
  inventory: readonly InventoryProduct[],
): string {
  // For goods made of components, the product is copied with this variant alone, so that the
  // result doesn't include the others. Otherwise the variant's own number counts, and a missing or
  // unreadable one is shown as 0.
  const stock = isReceivedInComponents(product, variant)
    ? getEffectiveProductStock({ ...product, variants: [variant] }, inventory)
    : Number(variant.stock) || 0;
  return writeUnits(product, stock);
}

function writeUnits(product: InventoryProduct, units: number): string {
  // Weighed goods are written with their unit of weight; 3 pieces are simply "3".
  return isWeightPricedProduct(product) ? formatWeightQuantity(units, product.weightPricingUnit) : String(units);
}
