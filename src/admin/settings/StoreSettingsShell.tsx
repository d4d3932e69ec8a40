/*
 * Lays out the settings as a full cover: title and tabs stay in place, the open section scrolls,
 * and the actions sit in a footer inside the same form, so a submit button there reaches onSubmit.
 * Meanwhile a hook colours the phone's system bars and the footer through one property on the
 * body, and puts the body back when the cover closes.
 */
import { Settings } from "lucide-react";
import { type ReactNode, useLayoutEffect, useRef } from "react";
import { setNativeScreenSystemBarSurface, setNativeStoreSettingsViewportMode } from "../../core/native/systemBars";
import { BackButton } from "../../ui/controls/BackButton";
import { CheckedForm } from "../../ui/controls/CheckedForm";
import { LiftedLayer } from "../../ui/feedback/LiftedLayer";
import { useFocusReturn } from "../../ui/modal/useKeysInside";
import { PageHead } from "../../ui/PageHead";
import { useIsWideScreen } from "../../ui/useIsWideScreen";

interface StoreSettingsShellProps {
  title: string;
  /** The tabs below the title. They stay visible while the section scrolls. */
  tabs: ReactNode;
  /** The id of the open section. A change scrolls back to the top. */
  sectionId: string;
  children: ReactNode;
  /** The buttons below the part that scrolls. */
  actions: ReactNode;
  onSubmit: () => void;
  onBack: () => void;
  darkMode: boolean;
}

/**
 * Set on the body and inherited from there, so the footer's background matches the system bars.
 */
const SURFACE_VARIABLE = "--quorvi-store-settings-system-surface";

/**
 * Covers the administration while the store's settings are open. On phones it covers the whole window, otherwise the
 * page.
 */
export function StoreSettingsShell(props: StoreSettingsShellProps) {
  const { title, tabs, sectionId, children, actions, onSubmit, onBack, darkMode } = props;
  const isWide = useIsWideScreen();
  const surface = darkMode ? "#17171b" : "#ffffff";
  useSystemSurface(surface);
  useFocusReturn();
  // Points at the part between tabs and footer, because that scrolls and not the window.
  const scrollArea = useRef<HTMLDivElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another section is the reason to run
  useLayoutEffect(() => {
    // Runs before the browser paints, so a new section is never seen at the old position.
    // "instant" also overrules smooth scrolling set in styles.
    scrollArea.current?.scrollTo({ top: 0, behavior: "instant" });
  }, [sectionId]);
  // Fixed is measured from the window, so the phone's top inset has to be kept free here; absolute
  // stays within the surrounding page.
  const place = isWide ? "absolute inset-0 z-10" : "fixed inset-0 z-205 pt-(--quorvi-safe-top)";
  return (
    <LiftedLayer isLifted={!isWide}>
      <div
        data-quorvi-store-settings-shell="true"
        data-quorvi-system-surface={surface}
        className={`flex flex-col bg-app text-ink ${place}`}
      >
        <div
          data-quorvi-store-settings-frame="true"
          className="mx-auto flex min-h-0 w-full max-w-4xl flex-1 flex-col md:border-line md:border-x"
        >
          <div className="px-3 pt-3 sm:px-4 sm:pt-4">
            <PageHead
              icon={Settings}
              title={title}
              back={<BackButton label="Volver a administración" onClick={onBack} />}
            />
          </div>
          {tabs}
          <div data-quorvi-store-settings-panel="true" className="flex min-h-0 flex-1 flex-col">
            <CheckedForm
              tellsFaults
              data-quorvi-update-block={undefined}
              onSubmit={onSubmit}
              className="flex min-h-0 flex-1 flex-col"
            >
              <div
                ref={scrollArea}
                data-quorvi-store-settings-scroll="true"
                data-quorvi-admin-scroll="true"
                className="flex min-h-0 flex-1 flex-col gap-4 overflow-y-auto overscroll-contain p-4 *:shrink-0"
              >
                {children}
              </div>
              <footer
                data-quorvi-store-settings-actions="true"
                className="border-line border-t bg-(--quorvi-store-settings-system-surface) px-4 pt-3 pb-[max(0.75rem,var(--quorvi-mobile-safe-bottom))]"
              >
                {actions}
              </footer>
            </CheckedForm>
          </div>
        </div>
      </div>
    </LiftedLayer>
  );
}

/** Gives the phone's system bars the colour of the settings. */
function useSystemSurface(surface: string): void {
  useLayoutEffect(() => {
    const { classList, style } = document.body;
    // Has to be read before the effect below sets the property. Effects of a component run in the
    // order they are written, so this still sees the value from before the settings opened.
    const earlier = style.getPropertyValue(SURFACE_VARIABLE);
    classList.add("quorvi-store-settings-open");
    // A failed native call is ignored, as the settings work without it.
    void setNativeStoreSettingsViewportMode(true).catch(() => {});
    return () => {
      // Runs only on closing, because the effect has no dependencies. A change of theme therefore
      // neither removes the class nor resets the bars.
      classList.remove("quorvi-store-settings-open");
      style.setProperty(SURFACE_VARIABLE, earlier);
      void setNativeStoreSettingsViewportMode(false).catch(() => {});
      void setNativeScreenSystemBarSurface(false).catch(() => {});
    };
  }, []);
  // Kept apart from the effect above so that switching between dark and light only sends the new
  // colour.
  useLayoutEffect(() => {
    document.body.style.setProperty(SURFACE_VARIABLE, surface);
    void setNativeScreenSystemBarSurface(true, { surfaceColor: surface, navigationBarColor: surface }).catch(() => {});
  }, [surface]);
}
