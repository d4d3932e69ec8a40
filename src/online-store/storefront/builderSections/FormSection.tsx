/*
 * Draws a contact section with a heading, a form and a link to the store's chat. The form's code
 * comes from useFormCode after the first render, and until then an empty card stands in its place.
 * Without settings there is no card, and without a contactUrl no link.
 */
import { MessageCircle } from "lucide-react";
import { use, useEffect, useState } from "react";
import { StoreLink } from "../sections/StoreLink";
import { SectionHeading, StoreCard, StoreSection } from "../sections/StoreSection";
import type { SectionProps } from "../storefrontProps";
import { StoreLook } from "../storeLook";
import type { PageForm } from "./form/PageForm";

/** Asks visitors questions, and links to the store's chat for those who would rather talk. */
export function FormSection({ id, settings, store }: SectionProps<"newsletter">) {
  const { contactUrl, restaurantMode } = store;
  // While this is undefined, the card keeps a minimum height, so that the content below moves less
  // when the form appears.
  const Form = useFormCode();
  const { secondary: ground } = use(StoreLook).palette;
  const usualText = restaurantMode
    ? "Envía tus datos y el restaurante confirma tu pedido por los canales disponibles."
    : "Envia tus datos y la tienda confirma tu pedido por los canales disponibles.";
  return (
    <StoreSection
      id="premium-contact"
      data-builder-section-id={`builder-section-${id}`}
      ground={ground}
      widthClassName="max-w-2xl text-center"
    >
      <SectionHeading
        isCentred
        title={settings?.title ?? "Recibe atencion personalizada"}
        text={settings?.text ?? usualText}
      />
      {settings && (
        <StoreCard className={`p-4 text-left sm:p-6 ${Form ? "" : "min-h-100"}`}>
          {Form && <Form sectionId={id} settings={settings} store={store} />}
        </StoreCard>
      )}
      {contactUrl && (
        <StoreLink ground={ground} href={contactUrl} isElsewhere className="mt-5">
          <MessageCircle size={18} aria-hidden />
          {restaurantMode ? "Contactar restaurante" : "Contactar tienda"}
        </StoreLink>
      )}
    </StoreSection>
  );
}

/** Loads the form after the page, which people read first. Without a network, it is loaded as soon as there is one. */
function useFormCode(): typeof PageForm | undefined {
  const [Form, setForm] = useState<typeof PageForm>();
  useEffect(() => {
    // Cleared on unmount, so that an import which finishes later no longer sets state.
    let isOpen = true;
    // React would call a bare function passed to setForm as an updater, so the component is
    // wrapped in one that returns it. A failed import is swallowed, which leaves the state
    // undefined until the next "online" event tries again.
    const load = () =>
      import("./form/PageForm").then(
        ({ PageForm: Loaded }) => isOpen && setForm(() => Loaded),
        () => {},
      );
    void load();
    addEventListener("online", load);
    return () => {
      isOpen = false;
      removeEventListener("online", load);
    };
  }, []);
  return Form;
}
