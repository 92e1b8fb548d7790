import { sameForm } from './sameForm';

/** The number that a typed text begins with, "25,5" as much as "25.5", in the digits of any keyboard. NaN where it is none. */
export const readNumber = (typed: string) => Number.parseFloat(sameForm(typed).replace(',', '.'));
