import { getProductBarcodeEntries } from "../../../../core/rules/productCodes";
import { InternalQrToggle } from "../../../internalQr/InternalQrToggle";
import { generateInternalQrCode, switchInternalQr } from "../../../internalQr/internalQrCodes";
import type { SectionProps } from "../../editorState";
import type { FormStore } from "../formStore";

interface InternalQrSectionProps extends SectionProps {
  productId: string | undefined;
  store: Pick<FormStore, "storeId" | "inventory" | "showNotification">;
}

/**
 * Offers an internal code if one code can stand for all units. An existing code stays available, because it has been
 * printed.
 */
export function InternalQrSection({ form, change, productId, store }: InternalQrSectionProps) {
  const hasPlainStock = !form.componentStockEnabled && !form.variants.length && !getProductBarcodeEntries(form).length;
  if (!hasPlainStock && !form.internalQrEnabled) return null;
  const generate = () => generateInternalQrCode("P", { ...store, productId, typed: [form] });
  return (
    <InternalQrToggle
      internalQrEnabled={form.internalQrEnabled}
      internalQrCode={form.internalQrCode}
      onToggle={(isOn) => change(switchInternalQr(isOn, form.internalQrCode, generate))}
      name={form.name}
      showNotification={store.showNotification}
    />
  );
}
