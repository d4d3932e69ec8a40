import { useEffect } from "react";
import { isQuorviNativeAndroid } from "../../core/native/nativeBridge";
import { findWholeField } from "../../ui/controls/fieldFaults";
import { computeAppShellViewport } from "../../ui/modal/keyboardMetrics";
import { readVisualViewport } from "../../ui/modal/keyboardViewportState";
import { useKeyboardViewportState } from "../../ui/modal/keyboardViewportStore";

const NAMES = [
  "--quorvi-visual-viewport-height",
  "--quorvi-app-shell-viewport-height",
  "--quorvi-app-shell-top-inset",
  "--quorvi-mobile-browser-bottom",
];

/** Tells the styles how much of the page is visible, since the keyboard and the browser's own bars come and go. */
export function useViewportVariables(): void {
  const { sequence, layoutViewportResized, keyboardState, isKeyboardOpen, visibleViewportHeight } =
    useKeyboardViewportState();
  const hasKeyboard = isKeyboardOpen || keyboardState !== "closed";
  // biome-ignore lint/correctness/useExhaustiveDependencies: the number tells that the viewport changed
  useEffect(() => {
    const { innerHeight, visualViewport } = window;
    const nativeAndroid = isQuorviNativeAndroid();
    const { visibleHeight, appShellHeight, appShellTopInset, bottomGap } = computeAppShellViewport({
      innerHeight,
      ...readVisualViewport(),
      nativeAndroid,
      layoutViewportResized,
    });
    const { style, classList } = document.documentElement;
    const sizes = [visibleHeight || undefined, appShellHeight || undefined, appShellTopInset, bottomGap];
    for (const [index, name] of NAMES.entries()) {
      const size = sizes[index];
      if (size === undefined) style.removeProperty(name);
      else style.setProperty(name, `${size}px`);
    }
    classList.toggle("quorvi-visual-viewport-runtime", Boolean(visualViewport) || nativeAndroid);
  }, [sequence, layoutViewportResized]);

  useEffect(() => {
    const { classList } = document.documentElement;
    classList.toggle("quorvi-keyboard-open", hasKeyboard);
    return () => classList.remove("quorvi-keyboard-open");
  }, [hasKeyboard]);
  // Once the page has made room for the keyboard. Nobody who scrolls on is called back.
  // biome-ignore lint/correctness/useExhaustiveDependencies: it runs for each height that the keyboard leaves
  useEffect(() => {
    if (hasKeyboard && document.activeElement) {
      findWholeField(document.activeElement).scrollIntoView({ block: "nearest" });
    }
  }, [hasKeyboard, visibleViewportHeight]);

  useEffect(
    () => () => {
      const { style, classList } = document.documentElement;
      for (const name of NAMES) style.removeProperty(name);
      classList.remove("quorvi-visual-viewport-runtime");
    },
    [],
  );
}
