import { Copy, Pencil, Share2 } from "lucide-react";
import { Suspense, useState } from "react";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { lazyWindow } from "../../ui/modal/lazyWindow";
import type { CatalogPanelProps } from "./catalogPanelProps";
import { saveCustomerForm } from "./saveCustomerForm";

const CustomerFormEditor = lazyWindow(() => import("./CustomerFormEditor"));

/** The form in which customers enter their own data. */
export function CustomerFormBox({ store, formUrl, shell, copyText, shareCustomerFormLink }: CatalogPanelProps) {
  const [isEditing, setIsEditing] = useState(false);
  const title = "Formulario público de cliente";
  return (
    <section aria-label={title} className="flex flex-col gap-3 rounded-card border border-line bg-surface p-4">
      <header>
        <h2 className="font-semibold">{title}</h2>
        <p className="text-muted text-small">
          Sirve para que envies un link a tu cliente, complete sus datos y quede creado en tu directorio sin que tengas
          que digitarlo manualmente.
        </p>
      </header>
      <p className="truncate rounded-control bg-surface-2 px-3 py-2.5 font-mono text-small" title={formUrl}>
        {formUrl}
      </p>
      <div className="grid grid-cols-2 gap-2 xl:grid-cols-3">
        <QuorviSecondaryButton icon={Pencil} onClick={() => setIsEditing(true)} className="max-xl:col-span-2">
          Editar formulario
        </QuorviSecondaryButton>
        {store.catalogPublishedAt ? (
          <>
            <QuorviSecondaryButton icon={Copy} onClick={() => copyText(formUrl, "Formulario copiado")}>
              Copiar Formulario
            </QuorviSecondaryButton>
            <QuorviSecondaryButton icon={Share2} onClick={shareCustomerFormLink}>
              Compartir
            </QuorviSecondaryButton>
          </>
        ) : (
          <p className="col-span-2 self-center text-muted text-small">Publica el catálogo para usar este enlace</p>
        )}
      </div>
      {isEditing && (
        <Suspense fallback={null}>
          <CustomerFormEditor
            stored={store.publicCustomerFormConfig}
            save={(form, before) => saveCustomerForm(form, before, shell)}
            onClose={() => setIsEditing(false)}
          />
        </Suspense>
      )}
    </section>
  );
}
