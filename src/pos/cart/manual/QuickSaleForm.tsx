/*
 * Renders a form that records a single charge and commits it through saveManualSale. Name, price
 * and profit are local texts, while customer and payment method are read from the shared sale
 * store. A submit compares what is entered with the last failure, chooses a new or the earlier
 * attempt and awaits the save. Success empties the form and the customer; failure leaves all of it
 * in place for another try.
 */
import { Landmark } from "lucide-react";
import { useState } from "react";
import { CheckedForm } from "../../../ui/controls/CheckedForm";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { QuorviTextField } from "../../../ui/controls/QuorviFields";
import { QuorviNumberField } from "../../../ui/controls/QuorviNumberField";
import { QuorviSegmentedControl } from "../../../ui/controls/QuorviSegmentedControl";
import { useClickGuard } from "../../../ui/controls/useClickGuard";
import type { SaleAttempt } from "../../commit/transactionFields";
import { selectPosPaymentMethod } from "../../payment/selectPosPaymentMethod";
import { useTransferAccount } from "../../payment/useTransferAccount";
import { usePosSale, usePosShell, usePosStores } from "../../state/PosSaleProvider";
import { CustomerPicker } from "../saleCustomers/CustomerPicker";
import {
  beginQuickSale,
  getQuickSaleMethod,
  listQuickSaleMethods,
  saveManualSale,
  type TypedQuickSale,
} from "./saveManualSale";

const shopTexts = {
  title: "Venta manual sin inventario",
  explanation:
    "Registra movimientos financieros sin afectar inventario. Al activar inventario, tus finanzas se conservan.",
  name: "Item o concepto",
  price: "Valor venta",
  profit: "Ganancia",
  save: "Guardar movimiento",
};

/**
 * Typed after the shop's texts, so a key that is added there and forgotten here fails to compile.
 */
const restaurantTexts: typeof shopTexts = {
  title: "Cobro rápido sin menú",
  explanation:
    "Registra un cobro puntual de caja sin crear un plato ni alterar existencias. Activa Menú desde Administración para tomar pedidos completos.",
  name: "Concepto del cobro",
  price: "Valor cobrado",
  profit: "Utilidad estimada",
  save: "Registrar cobro",
};

/**
 * Both the initial state and the state after a successful save. The amounts are texts, so an empty
 * field stays distinct from a typed 0.
 */
const emptySale: TypedQuickSale = { name: "", price: "", profit: "" };

/** The whole counter of a store that works without an inventory. */
export function QuickSaleForm() {
  const stores = usePosStores();
  const settings = usePosShell((shell) => shell.settings);
  // The store may hold a method that isn't offered here, such as a mixed payment for the waiting
  // cart. Display and saving use the same function, so the control shows the method that gets
  // recorded, and the store keeps its own value.
  const chosenMethod = usePosSale((sale) => getQuickSaleMethod(sale, settings));
  // Serves only to notice a change between two tries. The id identifies a selected customer;
  // without one the search text stands in, since it is kept in the sale as well.
  const customer = usePosSale(({ selectedCustomer, customerSearch }) => selectedCustomer?.id ?? customerSearch);
  const account = useTransferAccount();
  const [typed, setTyped] = useState(emptySale);
  const change = (part: Partial<TypedQuickSale>) => setTyped({ ...typed, ...part });
  /** A failed attempt may have been stored after all. Repeated without a change, it is the same sale. */
  const [failed, setFailed] = useState<{ content: string; attempt: SaleAttempt }>();
  const { pending, handleClick: save } = useClickGuard(async () => {
    // Joins the entered details into one text that can be compared with ===. Changing the price
    // from 20000 to 21000 after a failure gives another text, and so does another customer, method
    // or transfer account.
    const content = JSON.stringify([typed, chosenMethod, customer, account.id]);
    // The attempt carries the id under which the sale is stored. Reusing it lets saveManualSale
    // find a sale that was written before the failure; a new id would record the charge a second
    // time.
    const attempt = failed?.content === content ? failed.attempt : beginQuickSale();
    const isSaved = await saveManualSale(stores, typed, attempt);
    // Has to be forgotten after a success. Otherwise the same charge entered again for the next
    // customer could be taken for the one already stored.
    setFailed(isSaved ? undefined : { content, attempt });
    if (!isSaved) return;
    setTyped(emptySale);
    // The customer goes so that the next charge isn't recorded under the same name. The payment
    // method isn't reset, and the cart kept in the same store isn't touched.
    stores.sale.setState({ selectedCustomer: null, customerSearch: "", financeWalletId: "" });
  });
  const texts = settings.restaurantMode ? restaurantTexts : shopTexts;
  return (
    <CheckedForm
      tellsFaults
      data-quorvi-update-block={Object.values(typed).some(Boolean)}
      aria-label={texts.title}
      onSubmit={() => save(undefined)}
      className="mx-auto flex w-full max-w-md flex-col gap-4 p-4 md:py-8"
    >
      <div>
        <h2 className="font-semibold text-title">{texts.title}</h2>
        <p className="mt-1 text-muted">{texts.explanation}</p>
      </div>
      <QuorviTextField
        required
        autoComplete="off"
        label={texts.name}
        value={typed.name}
        onChange={({ target }) => change({ name: target.value })}
      />
      <div className="grid grid-cols-2 gap-3">
        <QuorviNumberField
          isMoney
          mustBePositive
          min={0}
          label={texts.price}
          placeholder="0"
          value={typed.price}
          onChange={({ target }) => change({ price: target.value })}
        />
        <QuorviNumberField
          isMoney
          min={0}
          label={texts.profit}
          placeholder="0"
          value={typed.profit}
          onChange={({ target }) => change({ profit: target.value })}
        />
      </div>
      <CustomerPicker placeholder="General" />
      <div>
        <QuorviSegmentedControl
          label="Método de pago"
          value={chosenMethod}
          onChange={(method) => selectPosPaymentMethod(stores, method)}
          options={listQuickSaleMethods(settings).map((method) => ({ value: method, label: method }))}
        />
        {chosenMethod === "Transferencia" && (
          <QuorviSecondaryButton
            icon={Landmark}
            title="Configurar cuenta de transferencia"
            onClick={() => stores.sale.setState({ dialog: "transfer-account" })}
            className="mt-2 w-full"
          >
            {account.name}
          </QuorviSecondaryButton>
        )}
      </div>
      <QuorviPrimaryButton type="submit" loading={pending}>
        {texts.save}
      </QuorviPrimaryButton>
    </CheckedForm>
  );
}
