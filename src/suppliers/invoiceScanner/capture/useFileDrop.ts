import { type DragEvent, useState } from "react";

/**
 * Takes the first file that is dropped on an element. While the element takes none, this still keeps the browser from
 * opening the file.
 */
export function useFileDrop(onDrop: (file: File) => void, isOpen: boolean) {
  const [isOver, setIsOver] = useState(false);
  return {
    isOver: isOver && isOpen,
    dropTarget: {
      onDragOver: (event: DragEvent) => {
        event.preventDefault();
        setIsOver(true);
      },
      onDragLeave: ({ currentTarget, relatedTarget }: DragEvent) => {
        const isStillInside = relatedTarget instanceof Node && currentTarget.contains(relatedTarget);
        if (!isStillInside) setIsOver(false);
      },
      onDrop: (event: DragEvent) => {
        event.preventDefault();
        setIsOver(false);
        const [file] = event.dataTransfer.files;
        if (file && isOpen) onDrop(file);
      },
    },
  };
}
