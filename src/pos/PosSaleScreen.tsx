import { useIsWideScreen } from "../ui/useIsWideScreen";
import { ReceiptPrompt } from "./afterSale/ReceiptPrompt";
import { CartPanel } from "./cart/CartPanel";
import { QuickSaleForm } from "./cart/manual/QuickSaleForm";
import { PosTopBar } from "./layout/PosTopBar";
import { CartPromptDialogs } from "./products/configurator/CartPromptDialogs";
import { ProductPanel } from "./products/ProductPanel";
import { ProductSearchSheet } from "./products/ProductSearchSheet";
import { SaleDialogs } from "./SaleDialogs";
import type { PosShell } from "./sale/posShell";
import { CodeReader } from "./scanning/CodeReader";
import { PosSaleProvider } from "./state/PosSaleProvider";
import { usePosBackOrder } from "./state/posBackOrder";
import { usePosEffects } from "./state/posEffects";
import { useKeptSale } from "./state/useKeptSale";

interface PosSaleScreenProps {
  shell: PosShell;
  /** Who sells in which store: each has a sale of their own, also after a reload. */
  draftScope: string;
  /** Where earlier versions kept it: a sale that is still there is taken over. */
  formerDraftScope?: string;
}

/** The counter: what the shop sells on one side, the sale on the other. */
export function PosSaleScreen({ shell, draftScope, formerDraftScope }: PosSaleScreenProps) {
  const sale = useKeptSale(draftScope, formerDraftScope);
  const { selectedProfile, restaurantMode } = shell.settings;
  if (!selectedProfile) {
    const wanted = restaurantMode ? "comenzar el servicio" : "abrir la caja";
    return <p className="p-8 text-center text-muted">Selecciona un perfil para {wanted}.</p>;
  }
  return (
    // Another sale starts with a screen of its own.
    <PosSaleProvider key={draftScope} sale={sale} shell={shell}>
      <div data-quorvi-pos-root="true" className="flex h-full min-h-0 flex-col">
        <PosTopBar />
        {shell.settings.inventoryEnabled ? <Counter /> : <QuickSaleForm />}
      </div>
      <SaleDialogs />
    </PosSaleProvider>
  );
}

/** On a phone the sale takes the whole screen, and the search brings the products. */
function Counter() {
  usePosEffects();
  usePosBackOrder();
  const isWideScreen = useIsWideScreen();
  return (
    <>
      <div className="flex min-h-0 flex-1">
        {isWideScreen && (
          <div data-quorvi-pos-products="true" className="min-w-0 flex-1 bg-surface-2">
            <ProductPanel />
          </div>
        )}
        <CartPanel className="w-full border-line md:w-[min(24rem,48%)] md:border-l xl:w-[26.25rem]" />
      </div>
      <ProductSearchSheet />
      <CartPromptDialogs />
      <CodeReader />
      <ReceiptPrompt />
    </>
  );
}
