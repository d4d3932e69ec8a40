/*
 * Turns one element node of the layout tree into HTML, with a branch for each kind. The caller
 * supplies the finished attributes, and getElementStyle tells which styles a kind brings along.
 * The mode decides about elements without content: the canvas shows a placeholder that can be
 * chosen, while the storefront leaves them out.
 */
import type { HTMLAttributes } from "react";
import { ProgressiveImage } from "../../../catalog/photos/ProgressiveImage";
import { sanitizeImageSource } from "../../../core/rules/safeAddresses";
import type { ResolvedStyle } from "../../../store-design/designSystem/recipes";
import type { PremiumElementNode } from "../../../store-design/layoutTree";
import type { LayoutDrawing } from "./layoutDrawing";

interface PremiumLayoutElementProps {
  node: PremiumElementNode;
  drawing: LayoutDrawing;
  /** The element's attributes, including its style and its event handlers. */
  attributes: HTMLAttributes<HTMLElement>;
}

export function PremiumLayoutElement({ node, drawing, attributes }: PremiumLayoutElementProps) {
  const isCanvas = drawing.mode === "canvas";
  switch (node.kind) {
    case "text": {
      // Holds the tag name that the node asks for, such as "h2". It needs the capital letter, or
      // JSX would create an element called "text".
      const Text = node.props.as;
      return <Text {...attributes}>{node.props.text}</Text>;
    }
    case "image":
      return <Picture node={node} drawing={drawing} attributes={attributes} />;
    case "button":
    case "link": {
      const { href, label, openInNewTab } = node.props;
      const isElsewhere = openInNewTab || /^https?:/i.test(href);
      return (
        <a
          {...attributes}
          href={drawing.completeHref?.(href) || href || "#"}
          target={openInNewTab ? "_blank" : undefined}
          rel={isElsewhere ? "noopener noreferrer" : undefined}
          data-premium-layout-link-kind={node.kind}
        >
          <span className="min-w-0">{label}</span>
        </a>
      );
    }
    case "divider":
      return <hr {...attributes} />;
    case "spacer":
      // An empty gap means nothing to a screen reader, but in the canvas it is a node that can be
      // chosen and so stays exposed.
      return <div {...attributes} aria-hidden={!isCanvas} />;
    case "productCollection": {
      const { breakpoint, mode, renderProductCollection } = drawing;
      // The node's own background goes along, so that the products can be drawn to suit it. It is
      // undefined if the style has none.
      const ground = attributes.style?.backgroundColor;
      const products = renderProductCollection?.({ node, props: node.props, breakpoint, mode, ground });
      // Drops the frame as well, so that a buyer doesn't see an empty box with padding or a
      // border.
      if (!products && !isCanvas) return null;
      return (
        <div {...attributes} data-premium-layout-product-collection={node.id}>
          {products || <span className="text-[14px] font-bold text-[#64748b]">Colección de productos</span>}
        </div>
      );
    }
    case "slot":
      return isCanvas ? <div {...attributes}>{node.props.emptyLabel}</div> : null;
  }
}

/** Returns the styles that an element of this kind always has, whatever the owner has set. */
export function getElementStyle(node: PremiumElementNode): ResolvedStyle {
  switch (node.kind) {
    case "text":
      // Keeps the line breaks and spaces in the stored text, which HTML would otherwise collapse.
      return { textAlign: node.props.align, whiteSpace: "pre-wrap" };
    case "image":
      // Makes the photo as high as its frame.
      return { display: "grid" };
    case "button":
      return { display: "inline-flex", alignItems: "center", justifyContent: "center" };
    case "link": {
      // Without an underline the property is missing rather than "none", so this style doesn't
      // override another decoration.
      const line: ResolvedStyle = node.props.underline ? { textDecoration: "underline" } : {};
      return { display: "inline-flex", alignItems: "center", justifyContent: "center", ...line };
    }
    case "divider": {
      const { thickness, style, color } = node.props;
      // Only the upper edge is drawn: a thickness of 2 gives "2px 0 0", which leaves the sides and
      // the bottom at zero.
      return { borderWidth: `${thickness}px 0 0`, borderStyle: style, borderColor: color };
    }
    case "spacer":
      return { minHeight: node.props.size };
    case "slot":
      return { minHeight: 72, borderWidth: 1, borderStyle: "dashed", borderColor: "#94a3b8", color: "#64748b" };
    case "productCollection":
      return {};
  }
}

/**
 * Puts the node's attributes on a frame and lets the photo fill it and inherit its rounded
 * corners. An address that sanitizeImageSource turns down is treated like a missing photo.
 */
function Picture({ node, drawing, attributes }: PremiumLayoutElementProps) {
  // Tells the compiler that the props are those of an image. The switch above calls this component
  // for no other kind.
  if (node.kind !== "image") return null;
  const { src, alt, loading, objectFit, objectPositionX, objectPositionY } = node.props;
  if (sanitizeImageSource(src)) {
    return (
      <div {...attributes}>
        <ProgressiveImage
          src={src}
          alt={alt}
          loading={loading}
          style={{ objectFit, objectPosition: `${objectPositionX}% ${objectPositionY}%`, borderRadius: "inherit" }}
          className="size-full"
          fallbackClassName="grid min-h-[140px] w-full place-items-center bg-[#f1f5f9] text-[#94a3b8]"
        />
      </div>
    );
  }
  // From here on there is no usable address. Only the canvas goes on, to a grey box that has a
  // name for screen readers.
  if (drawing.mode === "storefront") return null;
  return (
    <div {...attributes} role="img" aria-label={alt || "Imagen sin recurso"}>
      <span className="grid min-h-[140px] place-items-center bg-[#f1f5f9] text-[#64748b]">Imagen sin recurso</span>
    </div>
  );
}
