import type { InventoryProduct } from "../../../../goods/model/productRecord";
import { InventoryScanner } from "../../../scanning/InventoryScanner";
import { CodeQuantityPrompt } from "../../../scanning/ScanDialogs";
import type { SectionProps } from "../../editorState";
import type { ProductEditor } from "../../productEditor";
import type { FormStore } from "../formStore";
import { CodeField } from "./CodeField";
import { ProductCodeList } from "./ProductCodeList";
import { useProductCodes } from "./useProductCodes";

interface CodeSectionProps extends SectionProps, Pick<ProductEditor, "openProduct" | "askToOpen"> {
  opened: InventoryProduct | null;
  store: Pick<FormStore, "inventory" | "scannerModeSetting" | "showNotification">;
}

/** Edits the codes by which the product is found. While this section is shown, it receives what a scanner reads. */
export function CodeSection(props: CodeSectionProps) {
  const { form, change, opened, store, openProduct, askToOpen } = props;
  const { inventory, scannerModeSetting, showNotification } = store;
  const { scanning, newCode, ...codes } = useProductCodes(props);
  const openScanner = () => scanning.openInventoryScanner("multi");
  return (
    <>
      <CodeField
        value={form.barcode}
        onType={(barcode) => change({ barcode })}
        inventory={inventory}
        productId={opened?.id}
        // A new product can be continued later. The changes to an existing one would be lost, so the person is asked
        // first.
        openCodeOwner={opened ? askToOpen : openProduct}
        add={codes.addTypedCode}
        scan={openScanner}
      />
      <ProductCodeList
        form={form}
        change={change}
        opened={opened}
        scan={openScanner}
        showNotification={showNotification}
      />
      {scanning.isCameraOpen && (
        <InventoryScanner
          scanning={scanning}
          inventory={inventory}
          productId={opened?.id}
          form={form}
          scannerModeSetting={scannerModeSetting}
          paused={newCode !== ""}
        />
      )}
      {newCode && (
        <CodeQuantityPrompt
          code={newCode}
          suggestedQuantity={codes.suggestedQuantity}
          onConfirm={codes.confirmQuantity}
          onClose={codes.dropNewCode}
        />
      )}
    </>
  );
}
