import { View } from 'react-native';
import { StyleSheet } from '#/styling';

/** Takes the free room of its row or column. */
export const Space = () => <View style={styles.space} />;

const styles = StyleSheet.create({ space: { flex: 1 } });
