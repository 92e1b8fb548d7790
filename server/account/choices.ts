/*
 * Turns a pair of ids into the choice that is kept, with copies of the titles from the list of
 * institutions, or refuses it.
 */
import type { InstitutionChoice } from '#/lib/account/enrollment';
import { Refusal } from '../replies';
import { INSTITUTIONS } from './institutions';

/** A choice of an institution, and of one of its own courses. */
export function choiceOf(choiceOrder: number, institutionId: unknown, programmeId: unknown): InstitutionChoice {
  const institution = INSTITUTIONS.find(({ id }) => id === institutionId);
  if (!institution) throw new Refusal(404, 'This institution is not on the list.');
  const programme = institution.programmes.find(({ id }) => id === programmeId);
  // No course at all, null or undefined, is fine; an id that this institution does not have is
  // refused, even if no other has it either.
  if (programmeId != null && !programme) throw new Refusal(409, 'This course belongs to another institution.');
  const { id, title, short } = institution;
  return {
    choiceOrder,
    institution: { id, title, name: short },
    ...(programme && {
      programme: { id: programme.id, title: programme.title, department: programme.department },
    }),
  };
}
