import { Children, isValidElement, type ReactNode } from 'react';

export type SelectValue = string | number;

/** The labels of all items among the children, however deep: an item has a `value` and a `label`. */
export function collectLabels(children: ReactNode, labels = new Map<SelectValue, string>()) {
  for (const child of Children.toArray(children)) {
    if (!isValidElement<{ value?: SelectValue; label?: unknown; children?: ReactNode }>(child)) continue;
    const { value, label, children: inner } = child.props;
    if (value !== undefined && typeof label === 'string') labels.set(value, label);
    else collectLabels(inner, labels);
  }
  return labels;
}
