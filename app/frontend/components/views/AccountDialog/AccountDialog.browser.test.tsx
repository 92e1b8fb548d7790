/*
 * Runs the account dialog in a browser against a test server and checks what it shows and exactly
 * what it sends. Each test sets answers by method and path, opens the dialog on one tab as a
 * signed-in user, and acts through the fields and buttons. Answers made with `later` stay open
 * until `give` is called, which lets a test type or click while a request is under way. Sent
 * bodies are read with `bodies`, which uses up the requests it reads, so the order of these reads
 * matters.
 */
import { useLayoutEffect } from 'react';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import { Toaster } from '#/components/ui/app/Toast';
import { DoubleTapGuard } from '#/components/ui/DoubleTapGuard';
import { PortalHost } from '#/components/ui/Portal';
import type { EnrollmentRecord } from '#/lib/account/enrollment';
import { clearSession, saveTokens } from '#/lib/secureStore';
import { AuthProvider } from '#/state/session/AuthContext';
import { leaveNothing } from '#/state/session/ownedStore';
import { StyleProvider } from '#/styling';
import { appStyleConfig } from '#/styling/theme';
import { mouse } from '../../../../../host/views/testFinger';
import { AccountDialog, type AccountTab } from './AccountDialog';
import { AccountToaster, say } from './AccountToaster';
import { enrollmentStore } from './enrollment/enrollmentStore';
import { later, refuse, startTestServer } from './testServer';

const user = { id: 'u-ada', name: 'Ada', email: 'ada@x.test', image: null, provider: 'google', isAnonymous: false };
const profile = { firstName: 'Ada', lastName: 'Obi', phone: '1', gender: 'Female', address: { city: 'Enugu' } };
const record = (more: Partial<EnrollmentRecord>) => ({ id: 'e1', type: 'utme', status: 'active', ...more });
const score = (value: number) => [{ id: 'r1', subjectName: 'Physics', subjectCode: 'PHY', grade: null, score: value }];

let server: ReturnType<typeof startTestServer>;
beforeEach(async () => {
  // The least that the dialog needs to open; a test replaces or adds answers before `open`, or
  // between two steps.
  server = startTestServer({
    'GET /users/profile': profile,
    'GET /users/preferences': {},
    'GET /enrollment': [],
    'GET /institutions/choices': { choices: [] },
  });
  await clearSession();
  leaveNothing();
});

async function open(tab: AccountTab) {
  // Three parts joined by dots, of which the middle one is base64 JSON. `exp` is in seconds, hence
  // the division by 1000, and lies an hour ahead so that the session doesn't count as expired.
  const token = `h.${btoa(JSON.stringify({ exp: Date.now() / 1000 + 3600 }))}.s`;
  await saveTokens({ sessionToken: token, refreshToken: 'r', user });
  await render(
    <StyleProvider config={appStyleConfig}>
      <AuthProvider>
        <DoubleTapGuard>
          <PortalHost>
            <AccountDialog open onOpenChange={() => {}} initialTab={tab} />
          </PortalHost>
        </DoubleTapGuard>
      </AuthProvider>
    </StyleProvider>,
  );
}

/** A field with a text that can't be saved. */
function LastWord() {
  // The cleanup of a layout effect runs while React takes the component out, so this speaks in the
  // same commit that removes `AccountToaster`.
  useLayoutEffect(() => () => say('Not a score'), []);
  return null;
}

test('what was said before the dialog closed is not said again when it opens; what it says in closing is heard', async () => {
  // The plain `Toaster` stays through all renders, as it would behind the dialog, and has to show
  // what is said while the dialog's own toaster goes.
  const dialog = (open: boolean) => (
    <StyleProvider config={appStyleConfig}>
      <Toaster />
      {open && <LastWord />}
      {open && <AccountToaster />}
    </StyleProvider>
  );
  const { rerender } = await render(dialog(true));
  say('Profile saved');
  await expect.element(page.getByText('Profile saved')).toBeVisible();
  await rerender(dialog(false));
  await expect.element(page.getByText('Not a score')).toBeVisible();
  await rerender(dialog(true));
  await expect.element(page.getByText('Profile saved')).not.toBeInTheDocument();
});

/**
 * `exact` keeps a name from matching as part of a longer one, such as "Art" in "Start".
 */
const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });
/**
 * JSON bodies of the PUT and POST requests since the last `asked()`; others, such as GET and
 * DELETE, fall away through the empty array. A bare `server.asked()` in a test throws away what
 * was sent up to there.
 */
const bodies = () => server.asked().flatMap((request) => request.match(/^(?:PUT|POST) .*?(\{.*)/)?.[1] ?? []);

test('only what changed is sent, and what is typed during a save is kept for the next', async () => {
  const saved = later<unknown>();
  server.answers['PUT /users/profile'] = saved.answer;
  await open('profile');
  await expect.element(page.getByTestId('pf-first')).toHaveValue('Ada');
  await expect.element(button('Gender: Female')).toBeVisible();
  await expect.element(page.getByTestId('pf-save')).toBeDisabled();
  await page.getByLabelText('City').fill('Lagos');
  await page.getByTestId('pf-save').click();
  // The PUT for the city is still open here. Its answer carries the old last name, "Obi", and must
  // not overwrite what was typed since.
  await page.getByTestId('pf-last').fill('Obi-Eze');
  saved.give({ ...profile, address: { city: 'Lagos' } });
  await expect.element(page.getByText('Profile saved')).toBeVisible();
  expect(bodies()).toEqual(['{"address":{"city":"Lagos"}}']);
  await expect.element(page.getByTestId('pf-last')).toHaveValue('Obi-Eze');
  server.answers['PUT /users/profile'] = refuse(400, 'Too long.');
  await page.getByTestId('pf-save').click();
  await expect.element(page.getByText('Not saved: Too long.')).toBeVisible();
  // The city is not sent again, because the first save was accepted. The refused last name stays
  // in its field, ready for another try.
  expect(bodies()).toEqual(['{"lastName":"Obi-Eze"}']);
  await expect.element(page.getByTestId('pf-last')).toHaveValue('Obi-Eze');
});

test('an account that was opened without a connection fills when the network is back', async () => {
  const { 'GET /users/profile': there } = server.answers;
  // `fetch` rejects with a `TypeError` when it gets no connection, so this stands for a lost
  // network and not for a refusal by the server.
  server.answers['GET /users/profile'] = () => Promise.reject(new TypeError('Failed to fetch'));
  await open('profile');
  await expect.element(page.getByText('Network error').first()).toBeVisible();
  server.answers['GET /users/profile'] = there;
  // Nothing is clicked or reopened: the dialog's own repeated load, every 4 seconds after a
  // failure, has to fill the field.
  await expect.element(page.getByTestId('pf-first')).toHaveValue('Ada');
});

test('a refused switch goes back and says why; a chosen number stays a number', async () => {
  server.answers['PUT /users/preferences'] = refuse(409, 'Not today.');
  await open('preferences');
  // Waits until the dialog has begun to load before the switch is touched.
  await expect.poll(() => server.requests.length).toBeGreaterThan(1);
  const compact = page.getByRole('switch', { name: 'Compact lists' });
  await compact.click();
  await expect.element(page.getByText('Not saved: Not today.')).toBeVisible();
  // The switch is set back to what the server still holds, so the next click turns it on again and
  // meets the second kind of failure.
  await expect.element(compact).not.toBeChecked();
  server.answers['PUT /users/preferences'] = () => Promise.reject(new TypeError('Failed to fetch'));
  await compact.click();
  await expect.element(page.getByText("Not saved: can't reach the server")).toBeVisible();
  server.answers['PUT /users/preferences'] = {};
  server.asked();
  await button('Session: 45 min').click();
  await button('90 min').click();
  await expect.element(button('Session: 90 min')).toBeVisible();
  // `toBe(90)` would fail for the string "90", which a picker working with text values could
  // easily send.
  expect(JSON.parse(bodies()[0]!).study.defaultStudyDuration).toBe(90);
});

test('a score shows what is stored, and is written only when it was typed', async () => {
  Object.assign(server.answers, {
    'GET /enrollment': [record({})],
    'GET /results/enrollment/e1': score(50),
    'PUT /results/r1': score(60)[0],
  });
  await open('enrollment');
  const field = page.getByLabelText('Score in Physics');
  await expect.element(field).toHaveValue('50');
  // Changes the store behind the field's back: the field must follow from 50 to 70 as long as
  // nobody is typing in it.
  enrollmentStore.set('results', { e1: score(70) });
  await expect.element(field).toHaveValue('70');
  server.asked();
  // Entering the field and leaving it with nothing typed must not write the 70 back.
  await field.click();
  await userEvent.tab();
  // 101 is just over the limit. The field explains itself, returns to the stored 70, and sends
  // nothing.
  await field.fill('101');
  await userEvent.tab();
  await expect.element(page.getByText('A UTME subject score is 0 to 100')).toBeVisible();
  await expect.element(field).toHaveValue('70');
  expect(bodies()).toEqual([]);
  // The "x" is dropped and 60 is saved. Enter must lead to a single PUT, even if the field is left
  // as well.
  await field.fill('60x');
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByText('Total 60 / 400 across 1 subject.')).toBeVisible();
  expect(bodies()).toHaveLength(1);
});

test('a score typed last is saved when one leaves, but never for a subject that is being removed', async () => {
  // Keeps the DELETE open, so that the row being removed is still on the screen while the test
  // goes on.
  const gone = later<unknown>();
  Object.assign(server.answers, {
    'GET /enrollment': [record({})],
    'GET /results/enrollment/e1': [...score(50), { ...score(50)[0], id: 'r2', subjectName: 'Biology' }],
    'PUT /results/r1': score(60)[0],
    'DELETE /results/r2': gone.answer,
  });
  await open('enrollment');
  // 99 is typed but not saved yet. The click on the remove button takes the focus away, which
  // would otherwise be a reason to save it.
  await page.getByLabelText('Score in Biology').fill('99');
  server.asked();
  await button('Remove Biology').click();
  // While the server takes its time, one goes on.
  await page.getByLabelText('Score in Physics').fill('60');
  gone.give({});
  await expect.element(button('Remove Biology')).not.toBeInTheDocument();
  // Neither score has been sent: Biology's because it is being removed, Physics's because its
  // field hasn't been left yet.
  expect(bodies()).toEqual([]);
  // Unmounts everything with 60 still unsaved in the Physics field; this must send it, and nothing
  // for Biology.
  await cleanup();
  await expect.poll(bodies).toEqual([expect.stringContaining('"score":60')]);
});

test('a double tap removes one subject, not the next one as well', async () => {
  // Name, id and code are the same, so the DELETE paths tell which subject was removed.
  const rows = ['Physics', 'Biology'].map((name) => ({
    ...score(50)[0],
    id: name,
    subjectName: name,
    subjectCode: name,
  }));
  Object.assign(server.answers, {
    'GET /enrollment': [record({})],
    'GET /results/enrollment/e1': rows,
    'DELETE /results/Physics': {},
    'DELETE /results/Biology': {},
  });
  await open('enrollment');
  await expect.element(button('Remove Physics')).toBeVisible();
  // Measured once, before the first tap. When Physics goes, Biology moves up, and the second tap
  // at the same spot would hit its button.
  const { x, y, width, height } = button('Remove Physics').element().getBoundingClientRect();
  const tap = () => mouse.drag([x + width / 2, y + height / 2]);
  // However long the machine takes for the two.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] });
  await tap();
  await expect.element(button('Remove Physics')).not.toBeInTheDocument();
  await tap();
  // Lets the waiting timers run out before the real clock returns, so that the pause after the
  // first tap is over.
  vi.runOnlyPendingTimers();
  vi.useRealTimers();
  expect(server.asked()).not.toContain('DELETE /results/Biology');
  // The same spot works again for a tap that comes later, so the second one was held back by time
  // and not by a wrong position.
  await tap();
  await expect.element(button('Remove Biology')).not.toBeInTheDocument();
});

test("a pending record's form begins with the record's own values, and keeps what is typed during a save", async () => {
  // Values that differ from an empty form, so that a form which ignored the record would be
  // noticed in the body that is sent.
  const waec = record({
    type: 'waec',
    status: 'Pending',
    examYear: '2020',
    examType: 'Nov/Dec',
    examinationNumber: 'W1',
  });
  const saved = later<unknown>();
  Object.assign(server.answers, {
    'GET /enrollment': [waec],
    'GET /results/enrollment/e1': [],
    'POST /enrollment/waec': saved.answer,
  });
  await open('enrollment');
  await button('Save WAEC details').click();
  const number = page.getByLabelText('Examination number');
  // Typed after the save was sent: the request carries W1, and the field must still show W2 once
  // the answer is in.
  await number.fill('W2');
  saved.give(null);
  await expect.element(page.getByText('WAEC details saved')).toBeVisible();
  await expect.element(number).toHaveValue('W2');
  // The record was "Pending"; saving its details sends it as "active".
  const sent = { examinationNumber: 'W1', examYear: '2020', examType: 'Nov/Dec', status: 'active' };
  expect(bodies().map((body) => JSON.parse(body))).toEqual([sent]);
});

test('the courses on the screen are those of the institution that was picked', async () => {
  const institutions = ['a', 'b'].map((id) => ({ id, title: `School ${id}` }));
  const search = 'page=1&pageSize';
  // The first list of School b is held back until a newer search has been answered, which makes
  // the two answers arrive in the wrong order.
  const late = later<unknown>();
  Object.assign(server.answers, {
    [`GET /institutions/ibass?query=Sch&${search}=8`]: { institutions },
    [`GET /institutions/ibass/a/programmes?query=&${search}=12`]: [{ id: 'law', title: 'Law' }],
    [`GET /institutions/ibass/b/programmes?query=&${search}=12`]: late.answer,
  });
  await open('enrollment');
  await page.getByTestId('choice-2').click();
  await page.getByTestId('choice-2-search').fill('Sch');
  await button('School a').click();
  await expect.element(button('Law')).toBeVisible();
  await button('Pick another institution').click();
  await button('School b').click();
  // Law belongs to School a and must go even though School b has no list yet.
  await expect.element(button('Law')).not.toBeInTheDocument();
  // Makes sure the slow request is really on its way before the search overtakes it.
  await expect.poll(() => server.requests.join()).toContain('/ibass/b/programmes');
  server.answers[`GET /institutions/ibass/b/programmes?query=art&${search}=12`] = [{ id: 'art', title: 'Art' }];
  await page.getByPlaceholder('Search courses').fill('art');
  await expect.element(button('Art')).toBeVisible();
  // The outdated list arrives last. Art must still be there to click, and the saved choice must
  // name School b.
  late.give([{ id: 'old', title: 'Old' }]);
  await button('Art').click();
  await expect.element(page.getByText('2nd choice saved')).toBeVisible();
  expect(bodies()).toContain('{"institutionId":"b","programmeId":"art"}');
});
