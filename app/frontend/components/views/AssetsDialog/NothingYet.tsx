/*
 * Fills a panel that has no items with an icon, a title, a description and one button; both asset
 * panels use it, each with its own import as the action.
 */
import { Button } from '#/components/ui/Button';
import { Empty, EmptyContent, EmptyDescription, EmptyHeader, EmptyMedia, EmptyTitle } from '#/components/ui/Empty';
import { Icon, type IconData } from '#/components/ui/Icon';
import { Text } from '#/components/ui/Text';

interface NothingYetProps {
  icon: IconData;
  title: string;
  description: string;
  /**
   * The button's text, by which the dialog's tests find it.
   */
  action: string;
  onAction(): void;
}

export const NothingYet = ({ icon, title, description, action, onAction }: NothingYetProps) => (
  <Empty>
    <EmptyHeader>
      <EmptyMedia variant="icon">
        <Icon as={icon} size={22} />
      </EmptyMedia>
      <EmptyTitle>{title}</EmptyTitle>
      <EmptyDescription>{description}</EmptyDescription>
    </EmptyHeader>
    <EmptyContent>
      <Button size="sm" onPress={onAction}>
        <Text>{action}</Text>
      </Button>
    </EmptyContent>
  </Empty>
);
