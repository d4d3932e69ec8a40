/*
 * Collects a product's variant and add-ons, shows the price they make together and adds the result
 * to the cart. The choices live in the open prompt in the sale store, not in this component: each
 * change is written there and comes back through the prompt prop, from which total and problem are
 * worked out again. Only the question of which custom add-on is being edited is local. Adding is
 * refused until custom add-ons have a price and a needed variant is chosen.
 */
import { useState } from "react";
import { formatMoney, parseMoneyInput } from "../../../core/rules/money";
import { getAddonKey, getAddonPrice } from "../../../goods/model/productAddons";
import type { ProductAddon } from "../../../goods/model/productRecord";
import { findVariantByKey } from "../../../goods/model/selectableVariants";
import { getVariantAmount } from "../../../goods/model/variantAmount";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { QuorviSelect } from "../../../ui/controls/QuorviSelect";
import { QuorviCheckbox } from "../../../ui/controls/QuorviToggles";
import { isCustomAddon } from "../../cart/buildCartLine";
import { useCartActions } from "../../cart/useCartActions";
import { usePosShell, usePosStores } from "../../state/PosSaleProvider";
import { CustomAddonDialog } from "./CustomAddonDialog";
import {
  type ConfiguratorPrompt,
  computeTotal,
  findUnpricedAddon,
  type ProductOptions,
  toggleConfiguratorAddon,
} from "./configuratorRules";
import { useRemainingUnits } from "./useRemainingUnits";

/** Variant, add-ons and what they cost together. */
export function ConfiguratorForm({ prompt }: { prompt: ConfiguratorPrompt }) {
  const { product, variantId, addonIds, customOptions } = prompt;
  const { sale, shell } = usePosStores();
  const { addProduct, closePrompt } = useCartActions();
  const restaurantMode = usePosShell(({ settings }) => settings.restaurantMode);
  const variants = useRemainingUnits(product);
  // Holds the add-on only, not what is typed for it: that goes into customOptions under the
  // add-on's key, beside the entries of the others.
  const [editedAddon, setEditedAddon] = useState<ProductAddon | null>(null);
  const [variantWord, unlimited] = restaurantMode ? ["Presentación", "Disponible"] : ["Variable", "Por encargo"];
  // Worked out on each render, so the notice goes away as soon as no chosen add-on lacks a price.
  const problem = describeProblem(findUnpricedAddon(product, prompt), restaurantMode);

  // Merges into the prompt that is open at that moment. If it is no longer a configurator, nothing
  // is written, so a late change can't put options into another kind of question.
  const change = (options: Partial<ProductOptions>) =>
    sale.setState(({ prompt: open }) => (open?.kind === "configurator" ? { prompt: { ...open, ...options } } : {}));
  // The addonIds read here are still those from before the change. An add-on missing from them has
  // just been switched on, so a custom one opens its dialog at once; switching it off doesn't.
  const toggle = (addon: ProductAddon) => {
    change(toggleConfiguratorAddon(product, prompt, addon));
    if (isCustomAddon(addon) && !addonIds.includes(getAddonKey(addon))) setEditedAddon(addon);
  };
  const add = () => {
    // A product without variants passes. With variants, the chosen key has to lead to one that
    // exists.
    const missingVariant = variants.length > 0 && !findVariantByKey(product, variantId);
    const noVariant = `Selecciona una ${variantWord.toLowerCase()} antes de agregar.`;
    // A missing price is reported before a missing variant, so only one message appears at a time.
    const refusal = problem || (missingVariant && noVariant);
    // Returns before closePrompt, so the dialog stays open with everything chosen so far.
    if (refusal) return shell.getState().actions.showNotification(refusal, "error");
    // Closing first keeps a question that addProduct may raise from being closed in its place.
    closePrompt();
    addProduct(product, { variantId, addonIds, customOptions });
  };

  // The base price follows the chosen variant, while the total also takes in the add-ons.
  // Remaining units are shown as 0 at the least: with -2 left, the label says "0 disponible(s)". A
  // variant made to order shows words in place of a number.
  return (
    <div className="flex flex-col gap-5">
      <div>
        <p className="font-medium text-input">{product.name}</p>
        <p className="flex flex-wrap justify-between gap-x-4 text-muted tabular-nums">
          <span>
            Precio base {formatMoney(getVariantAmount("price", product, findVariantByKey(product, variantId)))}
          </span>
          <span className="font-semibold text-ink">Total {formatMoney(computeTotal(product, prompt))}</span>
        </p>
      </div>
      {variants.length > 0 && (
        <div className="flex flex-col gap-1.5">
          <span className="font-medium text-small">{variantWord}</span>
          <QuorviSelect
            value={variantId}
            onChange={(chosen) => change({ variantId: chosen })}
            options={variants.map(({ key, variant, remaining, isMadeToOrder }) => ({
              value: key,
              label: `${variant.name} · ${isMadeToOrder ? unlimited : `${Math.max(0, remaining)} disponible(s)`}`,
            }))}
            placeholder={`Seleccionar ${variantWord.toLowerCase()}`}
            modalTitle={`Seleccionar ${variantWord.toLowerCase()}`}
            backLayerId="pos:product-variant"
            backLayerLabel={variantWord}
          />
        </div>
      )}
      {product.addons && product.addons.length > 0 && (
        <fieldset>
          <legend className="font-medium text-small">{restaurantMode ? "Adiciones y opciones" : "Opcionales"}</legend>
          <ul className="divide-y divide-line">
            {product.addons.map((addon) => (
              <AddonRow
                key={getAddonKey(addon)}
                addon={addon}
                isChosen={addonIds.includes(getAddonKey(addon))}
                typed={customOptions[getAddonKey(addon)]}
                onToggle={() => toggle(addon)}
                onEdit={() => setEditedAddon(addon)}
              />
            ))}
          </ul>
        </fieldset>
      )}
      {problem && (
        <p role="status" className="rounded-control bg-warn-ground px-3 py-2 text-warn">
          {problem}
        </p>
      )}
      <div data-quorvi-modal-actions="true">
        <QuorviPrimaryButton onClick={add} className="w-full">
          {restaurantMode ? "Agregar al pedido" : "Agregar al carrito"}
        </QuorviPrimaryButton>
      </div>
      {editedAddon && (
        <CustomAddonDialog
          typed={customOptions[getAddonKey(editedAddon)] ?? {}}
          onChange={(typed) => change({ customOptions: { ...customOptions, [getAddonKey(editedAddon)]: typed } })}
          onClose={() => setEditedAddon(null)}
        />
      )}
    </div>
  );
}

/**
 * The text doubles as a flag: while there is one, the form shows it and refuses to add. Without an
 * unpriced add-on it is empty.
 */
function describeProblem(unpriced: ProductAddon | undefined, restaurantMode: boolean): string {
  if (!unpriced) return "";
  return restaurantMode
    ? `Ingresa el precio adicional de ${unpriced.name}.`
    : `Ingresa el valor de venta del opcional personalizado: ${unpriced.name}`;
}

interface AddonRowProps {
  addon: ProductAddon;
  isChosen: boolean;
  /**
   * Undefined when nothing has been stored for this add-on.
   */
  typed: ProductOptions["customOptions"][string] | undefined;
  onToggle: () => void;
  /**
   * Opens the typed details again without changing whether the add-on is chosen.
   */
  onEdit: () => void;
}

function AddonRow({ addon, isChosen, typed, onToggle, onEdit }: AddonRowProps) {
  const restaurantMode = usePosShell(({ settings }) => settings.restaurantMode);
  // Stands in for the price of a custom add-on, which has none until somebody types it.
  const customHint = restaurantMode
    ? "Añade una indicación y define el valor adicional"
    : "Define descripcion, costo y venta al agregar";
  // The line with the typed details appears only for a custom add-on that is chosen. Its price is
  // parsed for display here, as the stored value is what was typed.
  return (
    <li className="py-1">
      <QuorviCheckbox
        checked={isChosen}
        onChange={onToggle}
        label={addon.name}
        description={isCustomAddon(addon) ? customHint : `+${formatMoney(getAddonPrice(addon))}`}
      />
      {isChosen && isCustomAddon(addon) && (
        <div className="mb-2 ml-9 flex items-center gap-3">
          <p className="min-w-0 flex-1 text-small tabular-nums">
            {typed?.description || "Personalizado sin descripcion"} - {formatMoney(parseMoneyInput(typed?.price))}
          </p>
          <QuorviSecondaryButton onClick={onEdit}>Editar</QuorviSecondaryButton>
        </div>
      )}
    </li>
  );
}
