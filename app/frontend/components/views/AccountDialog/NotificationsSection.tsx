/*
 * Lays out the notification choices as cards of switches and holds no state of its own: each
 * switch reads its value from a store and saves it when turned. Two separate records stand behind
 * the cards. The first card's rows come from `PUSH_CATEGORIES` and go through `PushRow` to the
 * push store; the switches below name a block and a field of the account's `notifications`
 * preferences and go through `NotifToggle`.
 */
import { View } from 'react-native';
import { useStyled } from '#/styling';
import { PUSH_CATEGORIES } from './accountStore';
import { Card, Hint, sh } from './blocks';
import { NotifToggle, PushRow } from './PreferenceRows';

/**
 * The `push` channel and the push categories are stored apart, so turning one here leaves the
 * other as it is. A category added to `PUSH_CATEGORIES` gets its row here by itself.
 */
export function NotificationsSection() {
  const styled = useStyled();
  return (
    <View style={styled(sh.section)}>
      <Card
        title="Push notifications"
        description="What this device is told about. Off = the server keeps the letter in your inbox but does not push it."
      >
        {PUSH_CATEGORIES.map((category) => (
          <PushRow key={category} category={category} />
        ))}
      </Card>
      <Card title="Channels">
        <NotifToggle block="channels" name="email" label="Email" />
        <NotifToggle block="channels" name="inApp" label="In-app inbox" />
        <NotifToggle block="channels" name="push" label="Push" />
        <Hint text="SMS is reserved for class and account alerts and is off by default." />
      </Card>
      <Card title="CBT">
        <NotifToggle block="cbt" name="examReminders" label="Exam reminders" />
        <NotifToggle block="cbt" name="upcomingExams" label="Upcoming exams" />
        <NotifToggle block="cbt" name="examDeadlines" label="Deadlines" />
        <NotifToggle block="cbt" name="scoreNotifications" label="Scores and results" />
      </Card>
      <Card title="Classes">
        <NotifToggle block="vclass" name="classReminders" label="Class reminders" />
        <NotifToggle block="vclass" name="assignmentDeadlines" label="Assignment deadlines" />
        <NotifToggle block="vclass" name="attendanceAlerts" label="Attendance alerts" />
        <NotifToggle block="vclass" name="materialUpdates" label="New materials" />
        <NotifToggle block="vclass" name="classChanges" label="Schedule changes" />
      </Card>
      <Card title="Account">
        <NotifToggle block="account" name="loginAlerts" label="Sign-in alerts" />
        <NotifToggle block="account" name="securityUpdates" label="Security updates" />
        <NotifToggle block="account" name="profileChanges" label="Profile changes" />
      </Card>
    </View>
  );
}
