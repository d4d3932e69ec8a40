/*
 * Turns the open question of a stock intake into a dialog, and the shop's answer into a call of
 * the intake's `submit`. The dialogs keep no state of their own: the question, the form, the
 * saving flag and the callbacks all come from the AddStock object, so an answer given in one
 * dialog is known to the next. Most answers go to `submit` as a few form fields, while the typed
 * prices are first stored with `change` and then submitted without arguments. The two dialogs
 * about codes share one frame with a warning line, and closing a dialog goes through
 * `closeQuestion` instead of `submit`.
 */
import { TriangleAlert } from "lucide-react";
import type { ReactNode } from "react";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { isWeightPricedProduct } from "../../goods/stock/productWeightPricing";
import { CheckedForm } from "../../ui/controls/CheckedForm";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { ModalActions } from "../../ui/modal/ModalActions";
import { QuorviModal } from "../../ui/modal/QuorviModal";
import { AmountField } from "../editor/form/AmountField";
import { getCurrentPricing, listTakingCodes } from "../stock/intake/addedStock";
import { findChosenVariant } from "../stock/intake/addStockForm";
import type { AddStock } from "./useAddStock";

interface PromptProps {
  product: InventoryProduct;
  intake: AddStock;
}

/** Asks the questions that a shop has to answer before units can come in, one after the other. */
export function AddStockPrompts(props: PromptProps) {
  // The intake decides which question is open and this switch follows it, so at most one dialog is
  // drawn. A value without a case here draws nothing, so a new kind of question also needs its own
  // case.
  switch (props.intake.question) {
    case "price":
      return <NewStockPricePrompt {...props} />;
    case "codes":
      return <CodedProductPrompt {...props} />;
    case "uncodedStock":
      return <UncodedStockPrompt {...props} />;
    default:
      return null;
  }
}

function NewStockPricePrompt({ product, intake }: PromptProps) {
  const { form, change, submit, closeQuestion, isSaving } = intake;
  // The choice is read from the form and not from local state, so the price fields stay open for
  // as long as the form says "change".
  const isChanged = form.priceMode === "change";
  // Both amount fields share these settings. Decimals are allowed when the product is priced by
  // weight, and refused otherwise.
  const amount = { isMoney: true, allowDecimal: isWeightPricedProduct(product) };
  // Opens the price fields without submitting anything. They start with the current cost and price
  // of the chosen variant, but text that is already there wins: with a current cost of 900, an
  // empty field becomes "900" and a typed "950" stays. Pressing the button twice therefore keeps
  // what was typed. A typed "0" stays too, because it is a string that isn't empty.
  const changePrice = () => {
    const { cost, price } = getCurrentPricing(product, form.variantId);
    change({
      priceMode: "change",
      nextCost: form.nextCost || String(cost),
      nextPrice: form.nextPrice || String(price),
    });
  };
  // Keeping the price submits at once, since there is nothing more to ask. Changing it takes two
  // steps: the button reveals the form, and the form's own submit passes no fields because
  // `change` has stored them as they were typed.
  return (
    <QuorviModal
      isOpen
      title="Precio del nuevo stock"
      maxWidth="sm:max-w-md"
      bodyClassName="flex flex-col gap-4"
      onClose={closeQuestion}
    >
      <p className="text-muted">
        Antes de sumar stock, indica si el precio se mantiene o cambia para el lote nuevo. Quorvi no modificara el
        precio del stock anterior.
      </p>
      <div className="flex flex-col gap-2">
        <QuorviSecondaryButton disabled={isSaving} onClick={() => submit({ priceMode: "keep" })}>
          Se mantiene igual
        </QuorviSecondaryButton>
        <QuorviSecondaryButton
          disabled={isSaving}
          aria-pressed={isChanged}
          onClick={changePrice}
          className="aria-pressed:border-ink"
        >
          Cambia para este lote
        </QuorviSecondaryButton>
      </div>
      {isChanged && (
        <CheckedForm tellsFaults onSubmit={() => submit()} className="flex flex-col gap-4">
          <div className="grid grid-cols-2 gap-2">
            <AmountField
              {...amount}
              required
              label="Nuevo costo"
              value={form.nextCost}
              onType={(nextCost) => change({ nextCost })}
            />
            <AmountField
              {...amount}
              required
              label="Nueva venta"
              value={form.nextPrice}
              onType={(nextPrice) => change({ nextPrice })}
            />
          </div>
          <QuorviPrimaryButton type="submit" loading={isSaving}>
            Aplicar a este ingreso
          </QuorviPrimaryButton>
        </CheckedForm>
      )}
    </QuorviModal>
  );
}

function CodedProductPrompt({ product, intake }: PromptProps) {
  const { form, submit, closeQuestion, isSaving } = intake;
  // A chosen variant has codes of its own, so they are looked up there first. If no variant is
  // found, the codes of the product itself are offered.
  const codes = listTakingCodes(findChosenVariant(product, form.variantId) ?? product);
  // The two answers exclude each other, so both fields are set each time. Choosing a code clears
  // `forceUncoded`, and adding without a code empties `code`; otherwise an earlier answer could
  // remain in the form beside the new one.
  const choose = (code: string) => submit({ code, forceUncoded: false });
  // A single code needs no list, so one button takes it. With two or more, each row shows a code
  // and its quantity. With none, the list is empty and what remains is to add without a code or to
  // cancel.
  return (
    <WarningPrompt title="Producto con códigos" warning="Este producto usa códigos de stock." onClose={closeQuestion}>
      <p>Elige a qué código sumar las unidades nuevas o agrégalas sin código. El stock anterior se conservará.</p>
      {codes.length === 1 ? (
        <QuorviPrimaryButton loading={isSaving} onClick={() => choose(codes[0]?.code ?? "")}>
          Agregar stock al código existente
        </QuorviPrimaryButton>
      ) : (
        <ul className="max-h-72 overflow-y-auto rounded-card border border-line">
          {codes.map(({ code, quantity }) => (
            <li key={code} className="border-line not-first:border-t">
              <button
                type="button"
                disabled={isSaving}
                onClick={() => choose(code)}
                className="flex min-h-11 w-full items-center gap-3 px-3 py-2 text-left hover:bg-surface-2"
              >
                <span className="min-w-0 flex-1 break-all font-medium">{code}</span>
                <span className="tabular-nums">{quantity}</span>
              </button>
            </li>
          ))}
        </ul>
      )}
      <p className="text-muted text-small">
        Si agregas sin código, solo las unidades nuevas quedarán sin código. Las anteriores conservarán sus códigos.
      </p>
      <ModalActions>
        <QuorviSecondaryButton onClick={closeQuestion}>Cancelar</QuorviSecondaryButton>
        <QuorviSecondaryButton disabled={isSaving} onClick={() => submit({ forceUncoded: true, code: "" })}>
          Agregar sin código
        </QuorviSecondaryButton>
      </ModalActions>
    </WarningPrompt>
  );
}

/**
 * The consent is the whole answer, so no other field is sent along. Cancelling closes the question
 * without giving it.
 */
function UncodedStockPrompt({ intake: { submit, closeQuestion, isSaving } }: PromptProps) {
  return (
    <WarningPrompt title="Stock sin código" warning="Este producto tiene stock sin código." onClose={closeQuestion}>
      <p>Las unidades nuevas quedarán asociadas a sus códigos. El stock que ya existe sin código se conservará.</p>
      <ModalActions>
        <QuorviSecondaryButton onClick={closeQuestion}>Cancelar</QuorviSecondaryButton>
        <QuorviPrimaryButton loading={isSaving} onClick={() => submit({ acceptsUncodedStock: true })}>
          Continuar
        </QuorviPrimaryButton>
      </ModalActions>
    </WarningPrompt>
  );
}

interface WarningPromptProps {
  title: string;
  warning: string;
  onClose: () => void;
  children: ReactNode;
}

/**
 * The frame is open whenever it is mounted, so the caller closes it by no longer rendering it. The
 * icon is hidden from screen readers because the warning beside it is already text.
 */
function WarningPrompt({ title, warning, onClose, children }: WarningPromptProps) {
  return (
    <QuorviModal isOpen title={title} maxWidth="sm:max-w-md" bodyClassName="flex flex-col gap-4" onClose={onClose}>
      <p className="flex items-center gap-2 rounded-control bg-warn-ground px-3 py-2 font-medium text-warn">
        <TriangleAlert size={18} className="shrink-0" aria-hidden />
        {warning}
      </p>
      {children}
    </QuorviModal>
  );
}
