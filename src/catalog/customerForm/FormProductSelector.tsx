import { type CSSProperties, useDeferredValue, useMemo, useState } from "react";
import { createSearchMatcher } from "../../core/rules/search";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { SearchInput } from "../../ui/controls/SearchInput";
import { Stepper } from "../../ui/controls/Stepper";
import { LongList } from "../../ui/longList/LongList";
import { QuorviModal } from "../../ui/modal/QuorviModal";
import {
  changeFormProductQuantity,
  countSelectedUnits,
  type FormProduct,
  type FormVariant,
  type SelectedFormProduct,
} from "./formProducts";

interface FormProductSelectorProps {
  products: readonly FormProduct[];
  themeStyle: CSSProperties;
  selectedProducts: readonly SelectedFormProduct[];
  changeProducts: (change: (selected: readonly SelectedFormProduct[]) => SelectedFormProduct[]) => void;
  onClose: () => void;
}

/**
 * The window in which customers choose products that they are interested in. Nothing is bought here: the store answers
 * them.
 */
export default function FormProductSelector(props: FormProductSelectorProps) {
  const { products, themeStyle, selectedProducts, changeProducts, onClose } = props;
  const [search, setSearch] = useState("");
  const wanted = useDeferredValue(search);
  const found = useMemo(() => findProducts(products, wanted), [products, wanted]);
  const [openProduct, setOpenProduct] = useState<FormProduct | null>(null);
  const units = countSelectedUnits(selectedProducts);
  const ending = units === 1 ? "" : "s";
  const change = (product: FormProduct, step: number, variant?: FormVariant) =>
    changeProducts((selected) => changeFormProductQuantity(selected, { product, variant, step }));
  return (
    <QuorviModal
      isOpen
      onClose={onClose}
      title="Agregar tus productos"
      panelStyle={themeStyle}
      mobileFull
      allowTouchScroll
      backLayerId="customer-form:products"
      bodyClassName="flex flex-col gap-3 overflow-hidden! sm:h-[70dvh]"
    >
      <p className="text-muted">Selecciona los productos que deseas solicitar.</p>
      <SearchInput label="Buscar productos" placeholder="Buscar productos" value={search} onSearch={setSearch} />
      {found.length > 0 ? (
        <LongList
          items={found}
          readKey={({ id }) => id}
          search={wanted}
          className="-mx-4 flex-1 border-line border-y px-4"
        >
          {(product) => (
            <ProductRow
              product={product}
              units={countSelectedUnits(selectedProducts, product.id)}
              onStep={(step) => change(product, step)}
              onChoose={() => setOpenProduct(product)}
            />
          )}
        </LongList>
      ) : (
        <p className="grid flex-1 place-items-center text-muted">No encontramos productos disponibles.</p>
      )}
      <div className="flex items-center justify-between gap-3">
        <p role="status" className="font-medium">{`${units} producto${ending} agregado${ending}`}</p>
        <QuorviPrimaryButton onClick={onClose}>Continuar</QuorviPrimaryButton>
      </div>
      {openProduct && (
        <VariantChooser
          product={openProduct}
          selectedProducts={selectedProducts}
          onStep={(variant, step) => change(openProduct, step, variant)}
          onClose={() => setOpenProduct(null)}
        />
      )}
    </QuorviModal>
  );
}

/** Finds products. Those whose name matches come first. */
function findProducts(products: readonly FormProduct[], search: string): FormProduct[] {
  const matches = createSearchMatcher(search);
  const named = products.filter(({ name }) => matches(name));
  return search.trim() ? [...named, ...products.filter((row) => !matches(row.name) && matches(row.details))] : named;
}

interface ProductRowProps {
  product: FormProduct;
  units: number;
  onStep: (step: number) => void;
  /** Opens the choice of variants. */
  onChoose: () => void;
}

function ProductRow({ product, units, onStep, onChoose }: ProductRowProps) {
  const { name, photo, available, variants } = product;
  const hasVariants = variants.length > 0;
  return (
    <div className="flex h-18 items-center gap-3 border-line border-b">
      <Photo key={photo} address={photo} />
      <div className="min-w-0 flex-1">
        <p className="line-clamp-2 font-medium">{name}</p>
        {units > 0 && <p className="text-muted text-small tabular-nums">Agregados: {units}</p>}
      </div>
      {units > 0 && !hasVariants ? (
        <UnitSteps name={name} units={units} available={available} onStep={onStep} />
      ) : (
        <QuorviSecondaryButton aria-label={`Añadir ${name}`} onClick={() => (hasVariants ? onChoose() : onStep(1))}>
          Añadir
        </QuorviSecondaryButton>
      )}
    </div>
  );
}

function Photo({ address }: { address: string }) {
  const [isMissing, setIsMissing] = useState(!address);
  const frame = "size-14 shrink-0 rounded-control bg-surface-2";
  if (isMissing) {
    return <span className={`grid place-items-center text-center text-caption text-muted ${frame}`}>Sin foto</span>;
  }
  return (
    <img src={address} alt="" loading="lazy" onError={() => setIsMissing(true)} className={`object-cover ${frame}`} />
  );
}

interface UnitStepsProps extends Pick<ProductRowProps, "units" | "onStep"> {
  name: string;
  available: number;
}

function UnitSteps({ name, units, available, onStep }: UnitStepsProps) {
  return (
    <Stepper name={name} onLess={() => onStep(-1)} onMore={units < available ? () => onStep(1) : undefined}>
      <span className="min-w-7 text-center font-semibold tabular-nums">{units}</span>
    </Stepper>
  );
}

interface VariantChooserProps extends Pick<FormProductSelectorProps, "selectedProducts" | "onClose"> {
  product: FormProduct;
  onStep: (variant: FormVariant, step: number) => void;
}

function VariantChooser({ product, selectedProducts, onStep, onClose }: VariantChooserProps) {
  const countUnits = ({ id }: FormVariant) =>
    countSelectedUnits(
      selectedProducts.filter(({ variantId }) => variantId === id),
      product.id,
    );
  return (
    <QuorviModal
      isOpen
      onClose={onClose}
      title="Elige una variable"
      zIndex="z-310"
      maxWidth="sm:max-w-md"
      allowTouchScroll
      backLayerId="customer-form:variants"
      backLayerPriority={1_010}
    >
      <p className="text-muted">{product.name}</p>
      <ul className="mt-2 divide-y divide-line">
        {product.variants.map((variant) => (
          <li key={variant.id} className="flex min-h-15 items-center justify-between gap-3 py-1">
            <span className="min-w-0 font-medium">{variant.name}</span>
            {countUnits(variant) > 0 ? (
              <UnitSteps
                name={variant.name}
                units={countUnits(variant)}
                available={variant.available}
                onStep={(step) => onStep(variant, step)}
              />
            ) : (
              <QuorviSecondaryButton aria-label={`Añadir ${variant.name}`} onClick={() => onStep(variant, 1)}>
                Añadir
              </QuorviSecondaryButton>
            )}
          </li>
        ))}
      </ul>
    </QuorviModal>
  );
}
