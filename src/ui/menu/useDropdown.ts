import { useRef, useState } from "react";
import { useBackLayer } from "../backLayer/useBackLayer";
import { useMenuKeys } from "../gestures/useMenuKeys";
import { useOutsidePress } from "../gestures/useOutsidePress";

/**
 * Opens something beside a button, without covering the page. Arrow keys lead through its entries. Escape, "back" or a
 * press elsewhere closes it.
 */
export function useDropdown<Box extends HTMLElement = HTMLDivElement>(layer: {
  id: string;
  label: string;
  priority?: number;
}) {
  /** Holds the button and what it opens. */
  const box = useRef<Box>(null);
  const [isOpen, setIsOpen] = useState(false);
  const close = () => setIsOpen(false);
  useOutsidePress(box, isOpen, close);
  useMenuKeys(box, isOpen);
  useBackLayer({ ...layer, isOpen, close });
  return { box, isOpen, toggle: () => setIsOpen(!isOpen), close };
}
