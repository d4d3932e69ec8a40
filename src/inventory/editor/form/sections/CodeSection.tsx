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

/** What the goods are found by. While it is on the page, it takes what a reader reads. */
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
        // A new product can be gone on with afterwards. What was edited in this one would be lost.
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
